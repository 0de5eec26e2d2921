#include "sample/data_root/info_services/hk_brokers.h"

#include <random>

#include "sample/day/failure.h"
#include "transcoder/readers/table_writer.h"

namespace sample {
namespace {

constexpr const char* kNames[] = {"听雨证券", "望潮证券", "石湾证券", "榕树证券", "灯塔证券",
                                  "渡口证券", "浅水证券", "山缆证券", "蓝屿证券", "样例国际"};
// Each has ten numbers, from this one on.
constexpr int kFirstNumber = 1100;
constexpr int kNumbersOfBroker = 10;
constexpr int kBrokersOfPrice = 7;

}  // namespace

std::array<int16_t, 40> MakeBrokerCells(int turn) {
    std::mt19937 random(turn);
    std::uniform_int_distribution<int> number(0, kNumbersOfBroker * static_cast<int>(std::size(kNames)) - 1);
    std::array<int16_t, 40> cells{};
    for (int i = 0; i < std::ssize(cells); ++i) {
        const auto [price, place] = std::div(i + 1, kBrokersOfPrice + 1);
        cells[i] = static_cast<int16_t>(place == 0 ? -price : kFirstNumber + number(random));
    }
    return cells;
}

void WriteHkBrokers() {
    std::vector<std::vector<std::string>> rows;
    for (const char* name : kNames) {
        const int first = kFirstNumber + static_cast<int>(rows.size()) * kNumbersOfBroker;
        rows.push_back({name, std::to_string(first), std::to_string(first + kNumbersOfBroker - 1)});
    }
    WriteWhole("SYSCFG/CFG/HKBROKER.DBF",
               transcoder::MakeDbf({{"S1", 'C', 0, 12}, {"S2", 'C', 0, 4}, {"S3", 'C', 0, 4}}, rows));
}

}  // namespace sample
