#include "PublicLibrary/EngineLib/UnitCode/error_code.h"

namespace engine {

namespace {

constexpr uint32_t kFirstSystemError = 0x80000000;
constexpr uint32_t kFirstOwnCode = 0xA0000000;

struct ErrorRow {
    Result code;
    const char* module;
    const char* text;
};

constexpr ErrorRow kErrors[] = {
    {kNoMemory, "Public", "没有足够的内存可以分配"},
    {kBadArgument, "Public", "参数错误或越界"},
    {kNotInitialised, "Public", "对象没有初始化"},
    {kNoMatch, "MString", "没有匹配的元素"},
    {kInvalidTime, "MDateTime", "无效的时间或日期"},
    {kFileReadFailed, "MFile", "不能按照规定长度从文件中读取数据"},
    {kFileWriteFailed, "MFile", "不能按照规定长度写入文件数据"},
    {kFileLengthFailed, "MFile", "不能从文件中读取超过指定长度的字符串"},
    {kNoCreationTime, "MFile", "LINUX操作系统不支持设置文件创建时间"},
    {Failure(0xA000000A), "MFile", "文件已经存在且设置为不被拷贝"},
    {Failure(0xA000000B), "MFile", "查找文件匹配参数错误"},
    {Failure(0xA000000C), "MShareMem", "对象没有实例化"},
    {kSocketTimeout, "MSocket", "接收数据或发送数据超时"},
    {kLzwFull, "MLZW", "缓冲已满无法存放更多的数据"},
    {kLzwNoData, "MLZW", "没有数据可以获取无法读取需要的数据"},
    {kLzwNoMatch, "MLZW", "在字典中没有找到匹配的数据且无更多的字典空间"},
    {kLzwBadCode, "MLZW", "解码失败无法匹配"},
    {Failure(0xA0000012), "MLog", "日志文件头部格式错误"},
    {Failure(0xA0000013), "MLog", "日志文件版本不兼容"},
    {kLoopbufFull, "MLoopbuf", "空间已满"},
    {kLoopbufEmpty, "MLoopbuf", "没有任何数据"},
    {kDbfBadHeader, "MRDbFile", "DBF文件头部错误"},
    {kDbfFieldsChanged, "MRDbFile", "DBF字段信息发生变化"},
    {kDbfFieldsCut, "MRDbFile", "DBF读取字段信息发生错误"},
    {kDbfRecordsCut, "MRDbFile", "DBF读取数据发生错误"},
    {kDbfNoField, "MRDbFile", "DBF没有匹配的字段名称"},
    {kDbfAtFirst, "MRDbFile", "DBF已经为第一条纪录"},
    {kDbfAtLast, "MRDbFile", "DBF已经为最后一条纪录"},
    {Failure(0xA000001D), "MDataBase", "读取数据库字段数据为NULL"},
    {Failure(0xA000001E), "MDataBase", "打开数据库发生错误"},
    {Failure(0xA000001F), "MDataBase", "执行SQL语句发生错误"},
    {kArrayFull, "MSelfRiseArry", "超过限定空间不能再增加元素"},
    {Failure(0xA0000021), "ZvProtocol", "数据包长度错误"},
    {Failure(0xA0000022), "ZvProtocol", "压缩数据包错误"},
    {kBadPacket, "ZvProtocol", "错误的数据包"},
    {kRequestLost, "ZvProtocol", "加入请求队列失败"},
    {kSendTimeout, "ZvProtocol", "发送数据超时"},
    {kTooManyListeners, "ZvProtocol", "队列已满不能创建更多的监听端口"},
    {kNoSuchLink, "ZvProtocol", "无效的连接号"},
    {Failure(0xA0000028), "ZvProtocol", "连接已满无法加入更多的连接"},
    {kBitsFull, "MCompress", "缓冲已满，无法添加压缩数据"},
    {Failure(0xA000002A), "MCompress", "没有数据可以获取无法读取需要的数据"},
    {Failure(0xA000002B), "MHuffman", "编码长度超过了最大长度"},
    {Failure(0xA000002C), "MFinance", "金融数据类型值错误，不在有效范围"},
    {Failure(0xA0000031), "MZvStep", "读取STEP发生错误[读取CODE错误]"},
    {Failure(0xA0000032), "MZvStep", "读取STEP发生错误[读取VALUE错误]"},
    {Failure(0xA0000033), "MZvStep", "写入STEP发生错误[超过最大长度]"},
    {Failure(0xA0000034), "MIPSearch", "读取IPSearch数据库文件发生错误[文件错误]"},
    {Failure(0xA0000035), "MIPSearch", "读取IPSearch数据库文件发生错误[分配内存错误]"},
    {Failure(0xA0000036), "MDll", "LINUX版本的so,丢失DllMain函数"},
    {Failure(0xA0000037), "Public", "参数的空间不够"},
    {Failure(0xA0000038), "Public", "调用的函数不存在"},
};

}  // namespace

MString MErrorCode::GetErrorText(uint32_t code) {
    if (code < kFirstSystemError) return "<MErrorCode>成功返回，没有错误。";
    if (code < kFirstOwnCode) {
        const MString text = platform::ErrorText(Failure(code));
        if (!text.IsEmpty()) return "<Windows>" + text;
        return MString::FormatString("<MErrorCode>无法获取Windows错误代码的描述信息(%u)。",
                                     code - kFirstSystemError);
    }
    for (const ErrorRow& row : kErrors)
        if (row.code == Failure(code)) return MString::FormatString("<%s>%s", row.module, row.text);
    return MString::FormatString("<MErrorCode>不能匹配的错误号(%d)，请与软件提供商联系。", Failure(code));
}

}  // namespace engine
