/*
 * Shows a gallery of chart components, each fed with fixed sample figures, so the page looks the
 * same on each render. Money is written in whole centavos and times of day in minutes from
 * midnight, and the components receive those raw numbers or a text already formatted by
 * formatarCentavos. The larger samples are built once when the module loads, while the short ones
 * sit inline beside the chart that uses them. The one piece of state is the chosen indicator in
 * NumerosDoDia; the calendar and one card receive empty click handlers, so clicking them changes
 * nothing here.
 */
import { Users } from 'lucide-react'
import { useState } from 'react'
import { diaDaSemana, montarDia } from '@/data/calendario/dias'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { AnelDeNota, GraficoRosca } from '@/data/ui/graficos/aneis'
import { BatidasPorHora } from '@/data/ui/graficos/BatidasPorHora'
import { BarraDoTeto, ListaDeBarras, ReguaDeCobranca } from '@/data/ui/graficos/barras'
import { CalendarioFinanceiroDoMes, type DiaFinanceiro } from '@/data/ui/graficos/CalendarioFinanceiroDoMes'
import { CartaoDeNumero, CartaoKpi } from '@/data/ui/graficos/cartoes'
import { GraficoCascata } from '@/data/ui/graficos/GraficoCascata'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { LinhaDoDia } from '@/data/ui/graficos/LinhaDoDia'
import { corDaSerie, PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { GraficoDeBarras, GraficoDeLinhas } from '@/data/ui/graficos/series'
import { Cartao, CartaoTitulo } from '@/data/ui/pagina/Cartao'

/**
 * Colours are picked by meaning from the shared palette. The donut reuses three of them for slices
 * that are not revenue, result or alert, so there they only tell the slices apart.
 */
const { receita, gasto, resultado, atencao, neutro } = PALETA_FINANCEIRA
/**
 * The position in this list drives the sample formulas below: index 0 is jan and index 11 is dez.
 * Reordering the names would therefore move the figures to other months, and slice(0, 6) stops at
 * jun.
 */
const MESES = 'jan,fev,mar,abr,mai,jun,jul,ago,set,out,nov,dez'.split(',')

/**
 * One entry for each of the 31 days, in calendar order, including days with no money, which carry
 * 0 in both amounts rather than being left out.
 */
const MARCO: DiaFinanceiro[] = Array.from({ length: 31 }, (_, i) => {
  // The index starts at 0 and the days at 1, so index 13 becomes day 14, the one marked as today.
  const dia = i + 1
  // The month is passed as 3 for March, counted from 1, unlike the months of a JavaScript Date.
  // The same value then gives the weekday, so the two cannot disagree.
  const data = montarDia(2024, 3, dia)
  // Receipts fall on multiples of 5 and payments on four chosen days, so days 5 and 20 have both.
  // Day 20 gives 20 * 620_000 = 12_400_000 centavos to receive and 4_800_000 + 20 * 90_000 =
  // 6_600_000 to pay. Days 1 to 13 are marked vencido whether or not they hold an amount; day 14
  // is today and is not.
  return {
    data,
    dia,
    diaDaSemana: diaDaSemana(data),
    aReceberCentavos: dia % 5 === 0 ? dia * 620_000 : 0,
    aPagarCentavos: [5, 7, 20, 28].includes(dia) ? 4_800_000 + dia * 90_000 : 0,
    hoje: dia === 14,
    vencido: dia < 14,
  }
})

/**
 * The order matters: each 'total' states the balance reached so far, not a further change.
 * 184_000_000 - 15_600_000 - 98_200_000 - 21_400_000 gives the 48_800_000 of the operation, and
 * taking off 17_300_000 leaves 31_500_000. Changing a step means correcting the totals after it by
 * hand. The four outflows add up to 152_500_000, which is the total typed into the donut further
 * down, so that needs changing as well.
 */
const PASSOS = [
  { rotulo: 'Receita bruta', curto: 'Receita', valorCentavos: 184_000_000, tipo: 'entrada' },
  { rotulo: 'Impostos sobre a nota', curto: 'Impostos', valorCentavos: -15_600_000, tipo: 'saida' },
  { rotulo: 'Folha de pagamento', curto: 'Folha', valorCentavos: -98_200_000, tipo: 'saida' },
  { rotulo: 'Benefícios', valorCentavos: -21_400_000, tipo: 'saida' },
  { rotulo: 'Resultado da operação', curto: 'Operação', valorCentavos: 48_800_000, tipo: 'total' },
  { rotulo: 'Despesas do escritório', curto: 'Escritório', valorCentavos: -17_300_000, tipo: 'saida' },
  { rotulo: 'Resultado', valorCentavos: 31_500_000, tipo: 'total' },
]

/**
 * Keeps its own state, so choosing an indicator renders this block again and leaves the charts
 * beside it alone.
 */
function NumerosDoDia() {
  // Holds the id of the single chosen indicator; the empty string means none is chosen.
  const [ativo, setAtivo] = useState('')
  // Builds the two props that make an indicator clickable, to be spread into its item. Clicking
  // the chosen one clears it and clicking another replaces it: with 'falta' active, 'falta' leads
  // to '' and 'folga' leads to 'folga'. The id passed here must equal the item's own id, or the
  // highlight lands on the wrong item.
  const alternar = (id: string) => ({ aoClicar: () => setAtivo(ativo === id ? '' : id), ativo: ativo === id })
  // The first three counts add up to the people scheduled: 312 + 9 + 19 = 340. The daily cost is
  // given no alternar, so it has no click handler. In the cards, delta takes plain numbers on one
  // common scale, such as 184 against 171, apart from the formatted text in valor.
  return (
    <>
      <Indicadores
        itens={[
          {
            id: 'dentro',
            rotulo: 'Trabalhando agora',
            valor: 312,
            apoio: 'de 340 escalados',
            tom: 'ok',
            ...alternar('dentro'),
          },
          {
            id: 'atraso',
            rotulo: 'Atrasados',
            valor: 9,
            apoio: 'há 22 min, em média',
            tom: 'atencao',
            ...alternar('atraso'),
          },
          {
            id: 'falta',
            rotulo: 'Sem registro',
            valor: 19,
            apoio: 'chame a reserva',
            tom: 'grave',
            ...alternar('falta'),
          },
          { id: 'folga', rotulo: 'De folga', valor: 128, apoio: 'voltam amanhã: 97', ...alternar('folga') },
          { id: 'custo', rotulo: 'Custo do dia', valor: formatarCentavos(5_843_210) },
        ]}
      />
      <div className="grid grid-cols-2 gap-3 lg:grid-cols-4">
        <CartaoKpi
          rotulo="Faturado no mês"
          valor={formatarCentavos(184_000_000)}
          delta={{ atual: 184, anterior: 171, rotulo: 'fevereiro' }}
        />
        <CartaoKpi
          rotulo="Horas extras"
          valor="1.284 h"
          tom="ruim"
          apoio="teto de 1.100 h"
          delta={{ atual: 1284, anterior: 1020, rotulo: 'fevereiro', invertido: true }}
        />
        <CartaoKpi rotulo="Em atraso" valor="7 faturas" tom="atencao" aoClicar={() => {}} ativo />
        <CartaoDeNumero title="Pessoas no quadro" value="468" icon={<Users />} apoio="12 admitidas em março" />
      </div>
    </>
  )
}

/**
 * In the day lines an end smaller than its start crosses midnight: 1140 to 420 is 19:00 to 07:00.
 * A worked stretch without fimMin is still open, as in the first line, where agoraMin 870 is
 * 14:30. porHora needs 24 counts, with the index as the hour, so 118 belongs to 7h. In the line
 * chart, null for the last two months means no figure for departures, which differs from 0.
 */
export const SecaoDeGraficos = () => (
  <div className="flex flex-col gap-4">
    <NumerosDoDia />
    <div className="grid items-start gap-4 lg:grid-cols-2">
      <Cartao>
        <CartaoTitulo>Receita e gasto</CartaoTitulo>
        <GraficoDeBarras
          series={[
            { nome: 'Receita', cor: receita },
            { nome: 'Gasto', cor: gasto },
            { nome: 'Resultado', cor: resultado },
          ]}
          grupos={MESES.map((rotulo, i) => {
            // The remainder spreads the months without randomness, within 120_000_000 to
            // 188_600_000 centavos. For fev, 37 % 50 = 37, so the value is 120_000_000 +
            // 51_800_000 = 171_800_000.
            const entra = 120_000_000 + ((i * 37) % 50) * 1_400_000
            // A different multiplier and modulus keep spending from following revenue. For fev, 53
            // steps of 1_500_000 give 189_500_000.
            const sai = 110_000_000 + ((i * 53) % 60) * 1_500_000
            // The values follow the order of series above: revenue, spending, result. The result
            // can be negative, so the chart is also exercised below zero: jan gives 10_000_000 and
            // fev gives -17_700_000.
            return { rotulo, valores: [entra, sai, entra - sai] }
          })}
        />
      </Cartao>
      <Cartao>
        <CartaoTitulo>Da receita ao resultado</CartaoTitulo>
        <GraficoCascata passos={PASSOS} />
      </Cartao>
      <Cartao>
        <CartaoTitulo>Admissões e saídas</CartaoTitulo>
        <GraficoDeLinhas
          series={[{ nome: 'Admissões' }, { nome: 'Saídas' }]}
          formatarY={pessoas => String(Math.round(pessoas))}
          grupos={MESES.map((rotulo, i) => ({
            rotulo,
            valores: [12 + ((i * 7) % 15), i < 10 ? 6 + ((i * 5) % 9) : null],
          }))}
        />
      </Cartao>
      <Cartao>
        <CartaoTitulo>Faltas por mês</CartaoTitulo>
        <GraficoDeBarras
          series={[{ nome: 'Faltas', cor: corDaSerie(0) }]}
          formatarY={faltas => String(Math.round(faltas))}
          grupos={MESES.slice(0, 6).map((rotulo, i) => ({ rotulo, valores: [(i * 17) % 40] }))}
        />
      </Cartao>
      <Cartao>
        <CartaoTitulo>Março de 2024</CartaoTitulo>
        <CalendarioFinanceiroDoMes dias={MARCO} aoClicarNoDia={() => {}} />
      </Cartao>
      <div className="flex flex-col gap-4">
        <Cartao>
          <CartaoTitulo>Para onde vai o dinheiro</CartaoTitulo>
          <GraficoRosca
            total={152_500_000}
            rotuloCentro="no mês"
            fatias={[
              { rotulo: 'Folha de pagamento', valorCentavos: 98_200_000, pct: 64.4, cor: resultado },
              { rotulo: 'Benefícios', valorCentavos: 21_400_000, pct: 14, cor: receita },
              { rotulo: 'Escritório', valorCentavos: 17_300_000, pct: 11.4, cor: atencao },
              { rotulo: 'Impostos', valorCentavos: 15_600_000, pct: 10.2 },
            ]}
          />
        </Cartao>
        <Cartao>
          <CartaoTitulo>Cobrança</CartaoTitulo>
          <ReguaDeCobranca
            degraus={[
              { rotulo: 'Vencem em até 5 dias', tom: 'lembrete', faturas: 14, valorCentavos: 42_000_000 },
              { rotulo: 'Vencem hoje', tom: 'vencimento', faturas: 3, valorCentavos: 9_800_000 },
              { rotulo: 'Até 15 dias de atraso', tom: 'atraso', faturas: 6, valorCentavos: 12_300_000 },
              { rotulo: 'Mais de 15 dias', tom: 'urgente', faturas: 1, valorCentavos: 2_150_000 },
              { rotulo: 'Pagas no mês', tom: 'pago', faturas: 38, valorCentavos: 131_000_000 },
            ]}
          />
        </Cartao>
      </div>
      <Cartao>
        <CartaoTitulo>O dia de três pessoas</CartaoTitulo>
        <div className="flex flex-col gap-3">
          <LinhaDoDia
            previsto={{ inicioMin: 420, fimMin: 960 }}
            trabalhado={[{ inicioMin: 428, fimMin: 720, titulo: '07:08 às 12:00' }, { inicioMin: 780 }]}
            batidasMin={[428, 720, 780]}
            agoraMin={870}
          />
          <LinhaDoDia
            previsto={{ inicioMin: 1140, fimMin: 420 }}
            trabalhado={[{ inicioMin: 1145, fimMin: 425, titulo: '19:05 às 07:05' }]}
            batidasMin={[425, 1145]}
          />
          <LinhaDoDia
            previsto={{ inicioMin: 480, fimMin: 1020 }}
            trabalhado={[{ inicioMin: 560, fimMin: 1020, tom: 'atencao' }]}
            batidasMin={[560, 1020]}
            comHoras
          />
          <BatidasPorHora
            porHora={[0, 0, 0, 0, 1, 12, 64, 118, 71, 22, 9, 30, 96, 88, 41, 12, 20, 57, 83, 60, 14, 3, 1, 0]}
            agoraHora={14}
          />
        </div>
      </Cartao>
      <Cartao>
        <CartaoTitulo>Custo por posto</CartaoTitulo>
        <div className="flex flex-col gap-4">
          <ListaDeBarras
            linhas={[
              { rotulo: 'Hospital São Lucas — Centro', valor: 31_240_000, apoio: '42 pessoas' },
              { rotulo: 'Shopping do Vale — Porto', valor: 18_900_000 },
              { rotulo: 'Condomínio Aurora — Lapa', valor: 6_120_000, cor: neutro },
              { rotulo: 'Estorno de março', valor: -1_480_000 },
            ]}
          />
          <BarraDoTeto pct={72} />
          <BarraDoTeto pct={134} />
          <div className="flex flex-wrap justify-around gap-4">
            <AnelDeNota nota={92} rotulo="cadastro" />
            <AnelDeNota nota={63.4} rotulo="documentos" />
            <AnelDeNota nota={18} rotulo="exames" />
          </div>
        </div>
      </Cartao>
    </div>
  </div>
)
