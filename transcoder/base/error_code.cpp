/*
 * Turns failure numbers into words, in two separate schemes. MErrorCode::GetErrorText splits codes
 * by one bit: own codes are searched for in kErrors, the rest go to the system, and both fall back
 * to a text with the number. GetAppErrorText instead takes the top byte as an index into kFamilies
 * and the low 24 bits as a position in that family's list. The tables are constant, so calls share
 * no changing state.
 */
#include "transcoder/base/error_code.h"

#include <span>

#include "platform/errors.h"

namespace transcoder {

namespace {

// Bit 29, which the 0xA0000000 codes have set. A system error such as 0x8000000D doesn't, and that
// alone decides which way GetErrorText goes.
constexpr uint32_t kOwnCode = 0x20000000;

// The class name is kept apart from the text because GetErrorText puts it in brackets in front.
struct MErrorEntry {
    Result code;
    const char* className;
    const char* text;
};

// Searched from the top by full code, so the order is free but a second entry for the same code
// would never be reached. A code without an entry, such as kInvalidTime, gets the fallback text
// with its number.
constexpr MErrorEntry kErrors[] = {
    {kSubstringNotFound, "MString", "没有匹配的子串"},
    {kBadOffset, "MString", "无效的字符偏移量"},
    {kMrSwReadTimeout, "MMrSwSection", "进入临界区读操作失败[等待超时]"},
    {kMrSwWriteTimeout, "MMrSwSection", "进入临界区写操作失败[等待超时]"},
    {kComplexMrSwReadTimeout, "MComplexMrSwSection", "进入临界区读操作失败[等待超时]"},
    {kComplexMrSwWriteTimeout, "MComplexMrSwSection", "进入临界区写操作失败[等待超时]"},
    {kLoopGroupNoMemory, "MLoopGroupSt", "没有足够的空间可以分配"},
    {kLoopGroupFull, "MLoopGroupSt", "队列已满，不能加入任何数据"},
    {kLoopGroupEmpty, "MLoopGroupSt", "队列已空，不能获取任何数据"},
    {Failure(0xA0000021), "MHashTableSt", "没有足够的空间可以分配"},
    {Failure(0xA0000022), "MHashTableSt", "队列已满，不能加入任何数据"},
    {Failure(0xA0000023), "MHashTableSt", "队列为空，不能进行查询操作"},
    {Failure(0xA0000024), "MHashTableSt", "队列中没有发现匹配的数据"},
    {kResourceNoMemory, "MResourceRecordSt", "没有足够的内存可以分配"},
    {kResourceFull, "MResourceRecordSt", "资源队列已满，不能加入其他资源"},
    {kResourceNone, "MResourceRecordSt", "没有任何可用资源可以分配"},
    {kCharLoopNoMemory, "MCharLoopGroupSt", "没有足够的内存可以分配"},
    {kCharLoopFull, "MCharLoopGroupSt", "队列已满，不能加入其他数据"},
    {kCharLoopEmpty, "MCharLoopGroupSt", "队列为空，不能获取任何数据"},
    {kIniBadState, "MIniFile", "解析INI文件发生错误[无效的内部状态]"},
    {kIniNoMemory, "MIniFile", "解析INI文件发生错误[没有足够的内存可以分配]"},
    {kIniBadLength, "MIniFile", "解析INI文件发生错误[文件长度小于等于0]"},
    {kDbfNotLoaded, "MMemoryDbfFile", "操作发生错误[对象没有初始化]"},
    {kDbfNoField, "MMemoryDbfFile", "操作发生错误[无效的字段名称]"},
    {kDbfBadHeader, "MMemoryDbfFile", "打开文件发生错误[错误的DBF文件头部]"},
    {kDbfNoMemory, "MMemoryDbfFile", "打开文件发生错误[没有足够的内存可以分配]"},
    {kDbfBufferTooSmall, "MMemoryDbfFile", "操作发生错误[入口参数错误]"},
    {kDbfNoMatch, "MMemoryDbfFile", "操作发生错误[没有匹配的数据存在]"},
    {kDbfBadRecordCount, "MMemoryDbfFile", "操作MMemoryDbfFile发生错误[记录数错误]"},
    {kMd5NoMemory, "MMD5", "计算缓冲数据MD5摘要发生错误[没有足够的内存可以分配]"},
    {kBlockBadArgument, "MBlockDataCompress", "压缩数据错误[参数错误]"},
    {kBlockNotSmaller, "MBlockDataCompress", "压缩数据错误[不能压缩该数据]"},
    {kNoServerAddress, "ServerRoute", "找不到服务器的地址"},
    {kNotByProxy, "ServerRoute", "通过代理服务器连接失败"},
};

// The texts of each family stand in the order of their numbers, which count from 1.
constexpr const char* kRequestErrors[] = {"请求-内存分配失败", "请求-添加协议失败"};
constexpr const char* kSettingErrors[] = {
    "配置文件不存在",    "配置-推送队列大小为0", "配置-装载节假日错误", "配置-数据指针为空",
    "配置-内存分配失败", "配置-扩展名错误",      "配置-驱动个数为0",    "配置-校验日期文件错误",
};
constexpr const char* kPushErrors[] = {
    "推送-商品数为0",
    "推送-分配内存错误",
    "推送-初始化推送队列失败",
    "推送-启动线程失败",
};
constexpr const char* kDriverErrors[] = {
    "驱动-处理数据时出现异常", "驱动-正常登录",    "驱动-装载驱动失败", "驱动-当前驱动驱动不可用",
    "驱动-启动线程失败",       "驱动-市场ID错误",  "驱动-驱动注册失败", "驱动还未初始化成功",
    "驱动创建标准信息失败",    "驱动码表映射失败",
};
// A text's place is its number: inserting or removing one shifts the meaning of those after it.
// The last is number 53, or 0xB6000035.
constexpr const char* kDataErrors[] = {
    "码表-分配内存错误",
    "码表-从驱动取码表错误",
    "码表-码表文件不存在",
    "码表-码表文件错误",
    "市场-分配内存错误",
    "市场-从驱动取市场信息错误",
    "市场-市场文件不存在",
    "市场-市场文件错误",
    "市场-市场日期错误",
    "市场-市场分类错",
    "明细-分配内存错误",
    "明细文件不存在",
    "明细文件错误",
    "快照-分配内存错误",
    "从驱动取快照错误",
    "快照文件不存在",
    "快照文件错误",
    "快照数据错误",
    "走势-分配内存错误",
    "走势文件不存在",
    "走势文件错误",
    "走势数据错误",
    "财经-分配内存错误",
    "财经-商品个数为0",
    "排序-分配内存错误",
    "短线精灵-分配内存错误",
    "短线精灵文件不存在",
    "短线精灵文件数据错误",
    "历史属性-分配内存错误",
    "传入数据不正确",
    "历史索引-分配内存错误",
    "历史状态-分配内存错误",
    "历史状态-数据不可用",
    "历史-启动历史类别单元错误",
    "历史缓存-分配内存错误",
    "历史缓存-缓存数据错误",
    "历史缓存-创建缓存失败",
    "历史附加-分配内存错误",
    "历史附加-向上级请求错误",
    "权息-分配内存错误",
    "权息-向上级请求错误",
    "数据接口-分配内存错误",
    "数据接口-市场日期错误",
    "数据接口-市场信息文件不存在",
    "数据接口-设置标准信息错误",
    "数据接口-更新明细走势错误",
    "数据接口-推送后处理错误",
    "向上级请求配置错误",
    "向上级请求市场信息错误",
    "向上级请求码表错误",
    "向上级请求快照错误",
    "向上级请求明细错误",
    "向上级请财经错误",
};
constexpr const char* kMainThreadErrors[] = {"启动主控线程失败"};

constexpr uint32_t kFirstFamily = 0xB0;
// Indexed by the top byte less kFirstFamily. The empty lists hold the places of 0xB1 and 0xB3,
// without which the later families would move up and give wrong texts.
constexpr std::span<const char* const> kFamilies[] = {
    kRequestErrors, {}, kSettingErrors, {}, kPushErrors, kDriverErrors, kDataErrors, kMainThreadErrors,
};

}  // namespace

// Takes the code with its failure bit still set, since the entries are compared whole.
MString MErrorCode::GetErrorText(uint32_t code) {
    MString text;
    if (code & kOwnCode) {
        for (const MErrorEntry& entry : kErrors) {
            // Starting from an MString makes each + a joining of texts; two plain character
            // pointers couldn't be added.
            if (entry.code == Failure(code)) return MString("[") + entry.className + "]" + entry.text;
        }
        // The number shown is the distance from the first own code: 0xA0000014 gives 20.
        text.Format("[MErrorCode]无法获取自定义错误代码的描述信息，ERR：%d",
                    static_cast<int32_t>(code - 0xA0000000));
        return text;
    }
    // Drops the failure bit to get back the system's own number: 0x8000000D becomes 13.
    const uint32_t number = code & 0x7FFFFFFF;
    text = platform::ErrorText(static_cast<Result>(number));
    if (text.IsEmpty()) text.Format("[MErrorCode]无法获取Windows错误代码的描述信息，ERR：%u", number);
    return text;
}

// Tells an unknown family from an unknown number within a known family by two different texts.
const char* GetAppErrorText(uint32_t code) {
    // Bit 30 takes no part in the family, but no code that has it set is known.
    const uint32_t family = (code >> 24 & 0xBF) - kFirstFamily;
    // The subtraction is unsigned, so a top byte below 0xB0 wraps to a huge number and this one
    // test catches both ends: 0xAF gives 0xFFFFFFFF.
    if (family >= std::size(kFamilies)) return "不知道的错误";
    const std::span<const char* const> texts = kFamilies[family];
    const uint32_t number = code & 0xFFFFFF;
    // Must come before the lookup: number 0 would index before the list, and an empty family
    // refuses every number here.
    if (code & 0x40000000 || number == 0 || number > texts.size()) return "未知错误";
    return texts[number - 1];
}

}  // namespace transcoder
