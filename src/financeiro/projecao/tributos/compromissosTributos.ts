/*
 * Turns the estimated tax guides of the companies into cash movements for the projection period.
 * Invoices are first put on their expected day, then the guides are calculated per company, cut by
 * due date, and dropped for the months whose tax is already among the expenses, so that it is not
 * counted twice. What was left out or could not be estimated is told in the warnings returned
 * along with the movements and the summary.
 */
import type { BaseParaCalculo } from '@/data/base/linhas'
import { type Mes, mesAnterior, type Periodo } from '@/data/calendario/dias'
import { mesBr } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { faturaNoDiaPrevisto } from '@/faturamento/cobrar/recebimento'
import { CATEGORIA_DOS_TRIBUTOS } from '../../plano/planoDeContas'
import type { MovimentoDeCaixa } from '../movimentos'
import { guiasDasEmpresas, type RegistrosDosTributos } from './guiasDasEmpresas'
import { aPagarDaGuia, resumoDosTributos, totaisDasGuias } from './projetarTributos'
import type { GuiaProjetada } from './tipos'

/**
 * The id joins company, guide and competence month, because the same guide repeats across
 * companies and months. In the note, filter(Boolean) removes the false left when nothing was
 * withheld, which join would otherwise print as text.
 */
const movimentoDaGuia = (guia: GuiaProjetada, empresaId: string, nome: string): MovimentoDeCaixa => ({
  id: `trib-${empresaId}-${guia.id}-${guia.competencia}`,
  descricao: `${guia.descricao} · ${nome}`,
  origem: 'tributo',
  entrada: false,
  situacao: 'previsto',
  categoriaId: CATEGORIA_DOS_TRIBUTOS,
  data: guia.vencimento,
  valorCentavos: aPagarDaGuia(guia),
  nota: [
    guia.explicacao,
    guia.retidoCentavos > 0 && `Já abatidos ${formatarCentavos(guia.retidoCentavos)} retidos na fonte.`,
    'Estimativa da projeção — a guia oficial é a da contabilidade.',
  ]
    .filter(Boolean)
    .join(' '),
})

/** A guia que venceu antes do período conta como paga. */
export function compromissosTributos(
  registros: RegistrosDosTributos,
  { de, ate }: Periodo,
  baseLegal: BaseParaCalculo,
) {
  // O que o cliente não vai reter é a empresa que o paga.
  const faturas = registros.faturas.map(fatura => faturaNoDiaPrevisto(fatura, de))
  // Guides are requested by competence month, starting and ending one month before the period,
  // since tax on a month is paid later. A period from 2025-03-10 to 2025-05-20 asks for 2025-02 to
  // 2025-04; the exact cut by due date comes afterwards.
  const { porEmpresa, avisos } = guiasDasEmpresas(
    { ...registros, faturas },
    mesAnterior(de.slice(0, 7)),
    mesAnterior(ate.slice(0, 7)),
    baseLegal,
  )
  // A set because several companies can have the same month already entered, and the summary
  // should name it once.
  const lancados = new Set<Mes>()
  const projetadas = porEmpresa.flatMap(({ empresaId, nome, temRegime, guias, ...dela }) => {
    // Both ends are included. Comparing as text works because dates written year-month-day sort in
    // calendar order.
    const noPeriodo = guias.filter(({ vencimento }) => vencimento >= de && vencimento <= ate)
    // Starts from the guides due in the period, so a month entered in the expenses but with no
    // guide here raises no warning. The set also reduces several guides of one month to a single
    // warning.
    const pulados = new Set(noPeriodo.map(({ competencia }) => competencia).filter(mes => dela.lancados.has(mes)))
    // This only warns. Guides from months in which the company did have a regime go on to the
    // projection.
    if (!temRegime)
      avisos.push(
        `${nome}: sem regime tributário na ficha — os tributos dela NÃO entram na projeção. Preencha em Administração → Empresas.`,
      )
    avisos.push(...dela.avisos)
    for (const mes of pulados) {
      lancados.add(mes)
      avisos.push(
        `${nome}, ${mesBr(mes)}: já há tributo lançado em Contas a Pagar ("Tributos sobre faturamento") — nenhuma guia deste mês é estimada.`,
      )
    }
    // The whole month goes, not just one tax: with guides for 2025-03 and 2025-04 and March
    // already entered, only those of April remain.
    return noPeriodo.filter(({ competencia }) => !pulados.has(competencia)).map(guia => ({ guia, empresaId, nome }))
  })
  // The summary totals the same guides that become movements. avisos is the list received from
  // guiasDasEmpresas, extended inside the flatMap above, so it is complete only at this point.
  return {
    movimentos: projetadas.map(({ guia, empresaId, nome }) => movimentoDaGuia(guia, empresaId, nome)),
    resumo: resumoDosTributos(totaisDasGuias(projetadas.map(({ guia }) => guia)), [...lancados].sort()),
    avisos,
  }
}
