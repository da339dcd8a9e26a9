/*
 * Presents the projection's results in three pieces: the cards with the verdict on the period, the
 * balance curve, and the list of terminations that have no amount yet. The figures come ready from
 * the projection; what is decided here is how serious they look. The reserve is a limit for
 * comparison and is not subtracted from any balance.
 */
import { diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos, formatarCentavosCurto } from '@/data/texto/dinheiro'
import { AlertaRecolhivel } from '@/data/ui/avisos/AlertaRecolhivel'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CartaoKpi } from '@/data/ui/graficos/cartoes'
import { PALETA_FINANCEIRA } from '@/data/ui/graficos/paleta'
import { GraficoDeLinhas } from '@/data/ui/graficos/series'
import type { RescisaoAPagar } from '../folha/rescisoesAPagar'
import type { CaixaProjetado } from '../montarProjecao'
import { faltaContar, gravidadeDoAperto } from '../porFaturar'
import { agruparPorPeriodo, type PassoDoCaixa, type ProjecaoDeCaixa } from '../projetarCaixa'
import { PERIODO_DA_CHAVE } from '../quadroDoCaixa'

interface DaProjecao {
  projecao: ProjecaoDeCaixa
  reserva: number
}

/**
 * Zero cents is falsy, so it gives the "nothing overdue" text instead of a formatted zero.
 */
const vencido = (centavos: number) => (centavos ? `${formatarCentavos(centavos)} já vencidos` : 'nada vencido')

/**
 * Translates the severity used by the notice into the tone names of the card.
 */
const TOM_DA_GRAVIDADE = { impede: 'ruim', atencao: 'atencao', certo: 'bom' } as const

type DosContratos = Pick<CaixaProjetado, 'origemDoSaldo' | 'mesesDosContratos'>

export function ResumoDoCaixa({ projecao, reserva, origemDoSaldo, mesesDosContratos }: DaProjecao & DosContratos) {
  const { menorSaldoCentavos: menor, diaDoAperto } = projecao
  // A day with negative cash takes precedence, and its severity also depends on the months of the
  // contracts. Without such a day, the reserve decides: a lowest balance of 80000 cents against a
  // reserve of 100000 is "atencao", while exactly 100000 is "certo", because the comparison is
  // strict.
  const gravidade = diaDoAperto ? gravidadeDoAperto(projecao, mesesDosContratos) : menor < reserva ? 'atencao' : 'certo'
  // The card of the lowest balance and the notice below use the same severity, so they cannot
  // disagree. The notice names the day and the shortfall when there is a negative day; otherwise
  // it mentions the reserve only if the lowest balance goes below it.
  return (
    <>
      <div className="grid grid-cols-2 gap-3 xl:grid-cols-4">
        <CartaoKpi
          rotulo="Saldo de hoje"
          valor={formatarCentavos(projecao.saldoInicialCentavos)}
          apoio={origemDoSaldo}
        />
        <CartaoKpi
          rotulo="Entra"
          valor={formatarCentavos(projecao.totalEntradasCentavos)}
          apoio={vencido(projecao.aReceberAtrasadoCentavos)}
        />
        <CartaoKpi
          rotulo="Sai"
          valor={formatarCentavos(projecao.totalSaidasCentavos)}
          apoio={vencido(projecao.aPagarAtrasadoCentavos)}
        />
        <CartaoKpi
          rotulo="Menor saldo"
          valor={formatarCentavos(menor)}
          tom={TOM_DA_GRAVIDADE[gravidade]}
          apoio={
            <>
              em {diaBr(projecao.menorSaldoEm)} · termina em{' '}
              <span className="whitespace-nowrap">{formatarCentavos(projecao.saldoFinalCentavos)}</span>
            </>
          }
        />
      </div>
      {diaDoAperto ? (
        <Aviso gravidade={gravidade} papel="status">
          <b>O caixa fica negativo em {diaBr(diaDoAperto)}:</b> faltam{' '}
          {formatarCentavos(projecao.faltaNoApertoCentavos)} no fim do dia.{' '}
          {faltaContar(mesesDosContratos, diaDoAperto)}
        </Aviso>
      ) : (
        <Aviso gravidade={gravidade} papel="status">
          O caixa não fica negativo no período
          {menor < reserva && `, mas fura a reserva de ${formatarCentavos(reserva)}`}.
        </Aviso>
      )}
    </>
  )
}

/**
 * A reserve of 0 draws no second line, as it would only repeat the axis.
 */
export function CurvaDoSaldo({ projecao, reserva, passo }: DaProjecao & { passo: PassoDoCaixa }) {
  // The grouping's rotulo is still a period key; PERIODO_DA_CHAVE turns it into the text shown,
  // according to the chosen step.
  const grupos = agruparPorPeriodo(projecao.pontos, passo).map(({ rotulo, saldoCentavos }) => ({
    rotulo: PERIODO_DA_CHAVE[passo](rotulo).rotulo,
    valores: reserva ? [saldoCentavos, reserva] : [saldoCentavos],
  }))
  // Must follow the same condition and order as valores above: balance first, then the reserve if
  // there is one. Otherwise a line would get the name and colour of another.
  const series = [
    { nome: 'Saldo', cor: PALETA_FINANCEIRA.resultado },
    ...(reserva ? [{ nome: 'Reserva', cor: PALETA_FINANCEIRA.atencao }] : []),
  ]
  return (
    <GraficoDeLinhas descricao="Saldo projetado" grupos={grupos} series={series} formatarY={formatarCentavosCurto} />
  )
}

/**
 * An empty list renders nothing, and this test also protects the access to the first item. The
 * summary takes that item's date as the first deadline, so the caller has to pass the list ordered
 * by pagarAte. A single overdue termination is enough to make the whole notice grave.
 */
export const RescisoesSemValor = ({ rescisoes }: { rescisoes: readonly RescisaoAPagar[] }) =>
  rescisoes.length > 0 && (
    <AlertaRecolhivel
      tom={rescisoes.some(({ atrasada }) => atrasada) ? 'grave' : 'atencao'}
      titulo={`${pluralizar(rescisoes.length, 'rescisão', 'rescisões')} a pagar que o DP ainda não calculou`}
      resumo={`O valor não está na projeção. O primeiro prazo é ${diaBr(rescisoes[0]!.pagarAte)}.`}
    >
      <ul className="text-sm">
        {rescisoes.map(({ funcionarioId, nome, desligamentoEm, pagarAte, atrasada }) => (
          <li key={funcionarioId}>
            {nome}: saída em {diaBr(desligamentoEm)}, pagar até {diaBr(pagarAte)}
            {atrasada && <b className="text-red-700"> · atrasada</b>}
          </li>
        ))}
      </ul>
    </AlertaRecolhivel>
  )
