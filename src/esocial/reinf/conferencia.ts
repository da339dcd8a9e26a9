/*
 * Sets three views of a month's withheld INSS side by side for each taker: today's invoices, the
 * R-2020 events sent and what the Receita totalled. conferirMesDaReinf keys each view by cleaned
 * CNPJ, joins them and lets julgar give every line a status and a message. An accepted closing
 * (R-2099 with its R-9011) takes the place of the events' own returns as the Receita's view. That
 * closing covers the whole CNPJ, so prestadosNoFechamento splits it by establishment, both for the
 * check and for the map of confirmed credits. Events are ordered by creation first, because a
 * later one must replace an earlier one.
 */
import { ehMes, type Mes } from '@/data/calendario/dias'
import { somaDe } from '@/data/empresa/somaDe'
import { compararTexto } from '@/data/texto/basico'
import { limparDocumento } from '@/data/texto/documento'
import type {
  EventoR2020,
  EventoReinf,
  FechamentoDaReinf,
  ParDaReinf,
  PrestadoNaReceita,
  TotalizadorReinf,
} from './tipos'

export type SituacaoDaConferenciaReinf = 'confere' | 'diverge' | 'aguardando' | 'so_no_sistema' | 'so_na_receita'

/**
 * Null means the taker is absent from that source, which is not the same as a pair of zeros:
 * julgar decides on absences before it compares amounts.
 */
interface TresVistas {
  sistema: ParDaReinf | null
  enviado: ParDaReinf | null
  receita: ParDaReinf | null
  fonteDaReceita: TotalizadorReinf['tipo'] | null
}

export interface LinhaDaConferenciaReinf extends TresVistas {
  tomadorCnpj: string
  tomadorNome: string
  situacao: SituacaoDaConferenciaReinf
  motivo: string
}

export interface ConferenciaDaReinf {
  linhas: LinhaDaConferenciaReinf[]
  /**
   * Also true when the closing was sent by another establishment of the CNPJ.
   */
  fechadoNaReceita: boolean
  /**
   * Sums only the invoices given in `calculado`, while the confirmed credit below covers the whole
   * CNPJ.
   */
  creditoPrevistoCentavos: number
  /** O da guia, que é uma só para o CNPJ. */
  creditoConfirmadoCentavos: number | null
  /**
   * Counts 'diverge' and 'so_na_receita'; lines waiting for an answer or not yet sent stay out.
   */
  divergencias: number
  ilegiveis: number
  avisos: string[]
}

const retidoDe = (prestado: PrestadoNaReceita) => prestado.retPrincCentavos + prestado.retAdicCentavos

const somaDosPrestados = (prestados: readonly PrestadoNaReceita[]): number => somaDe(prestados, retidoDe)

/**
 * Do fechamento, que é do CNPJ inteiro, o que cabe a um estabelecimento: a quem o mandou, o que os outros não tinham
 * declarado; a cada um dos outros, o que declarou.
 */
function prestadosNoFechamento({ empresaId, totalizador, deOutras = [] }: EventoReinf, deQuem: string) {
  const foiQuemMandou = deQuem === empresaId
  return (totalizador?.prestados ?? []).flatMap((prestado): PrestadoNaReceita | [] => {
    const { tomadorCnpj } = prestado
    // For the sender, this gathers what all the others declared for the taker, to be subtracted;
    // for another establishment, just its own. If the closing has 1000 of principal and another
    // declared 300, that one gets 300 and the sender 700.
    const declarados = deOutras.filter(
      outra => outra.tomadorCnpj === tomadorCnpj && (foiQuemMandou || outra.empresaId === deQuem),
    )
    // With no declaration found, the sender keeps the Receita's entry untouched and another
    // establishment gets nothing for this taker.
    if (!declarados.length) return foiQuemMandou ? prestado : []
    const baseCentavos = somaDe(declarados, outra => outra.baseCentavos)
    const retPrincCentavos = somaDe(declarados, outra => outra.retencaoCentavos)
    if (!foiQuemMandou) return { tomadorCnpj, baseCentavos, retPrincCentavos, retAdicCentavos: 0 }
    const resto = {
      ...prestado,
      baseCentavos: prestado.baseCentavos - baseCentavos,
      retPrincCentavos: prestado.retPrincCentavos - retPrincCentavos,
    }
    // Two zeros mean the others declared the taker's whole base and principal, so the sender gets
    // no entry for it.
    return resto.baseCentavos || resto.retPrincCentavos ? resto : []
  })
}

/** O último fechamento que a Receita aceitou, visto de um dos estabelecimentos do CNPJ. */
export function fechamentoDoMes(
  eventos: readonly EventoReinf[],
  perApur: Mes,
  deQuem?: string,
): FechamentoDaReinf | undefined {
  // A month closed more than once is read by its newest accepted closing. ehFechamento has already
  // required the totalizer, which is what allows the `!` below. The CNPJ's credit is summed from
  // the unsplit list, so it is the same whoever asks.
  const ultimo = doMaisVelhoAoMaisNovo(eventos).findLast(evento => evento.perApur === perApur && ehFechamento(evento))
  return (
    ultimo && {
      ...ultimo.totalizador!,
      prestados: prestadosNoFechamento(ultimo, deQuem ?? ultimo.empresaId),
      creditoDoCnpjCentavos: somaDosPrestados(ultimo.totalizador!.prestados),
    }
  )
}

/**
 * Any other status keeps the event in the check, even with no total from the Receita yet; that is
 * how a line gets to 'aguardando'.
 */
export const estaVivo = ({ situacao }: EventoReinf): boolean => situacao !== 'recusado' && situacao !== 'substituido'

const ehFechamento = ({ tipo, situacao, totalizador }: EventoReinf) =>
  tipo === 'R-2099' && situacao === 'aceito' && totalizador?.tipo === 'R-9011'

/**
 * Sorts a copy, leaving the caller's list as it was. findLast and the Maps built from the result
 * depend on the newest coming last.
 */
export const doMaisVelhoAoMaisNovo = (eventos: readonly EventoReinf[]): EventoReinf[] =>
  [...eventos].sort((a, b) => compararTexto(a.criadoEm, b.criadoEm))

const parDe = (totais?: ParDaReinf): ParDaReinf => ({
  baseCentavos: totais?.baseCentavos || 0,
  retencaoCentavos: totais?.retencaoCentavos || 0,
})

/**
 * Two absent views do not match: a null on either side gives false.
 */
const batem = (a: ParDaReinf | null, b: ParDaReinf | null) =>
  !!a && !!b && a.baseCentavos === b.baseCentavos && a.retencaoCentavos === b.retencaoCentavos

export const SEM_EXCLUSAO = 'A exclusão na Receita (R-9000) ainda não é feita por este sistema — fale com o contador.'

/**
 * Each test relies on the absences ruled out by those above it, so their order cannot change
 * freely. With sistema and enviado at 110 and receita at 100, the last return points to the
 * Receita's total; with sistema at 110 and the other two at 100, it points to invoices changed
 * after sending.
 */
function julgar(
  { sistema, enviado, receita, fonteDaReceita }: TresVistas,
  fechado: boolean,
): [SituacaoDaConferenciaReinf, string] {
  if (!sistema && !enviado)
    return [
      'so_na_receita',
      'A Receita tem este tomador no mês e o sistema não tem nota dele. Confira se uma nota foi cancelada ou mudou de mês: se sim, o evento precisa ser excluído na Receita (R-9000), que este sistema ainda não faz — fale com o contador.',
    ]
  if (!enviado && !receita)
    return ['so_no_sistema', 'Tem nota com retenção e ainda não foi à Receita: toque em "Preparar o mês".']
  // O contador excluiu-o antes de o mês fechar.
  if (!sistema && !receita && fechado) return ['confere', 'Bate com o fechamento da Receita (R-9011).']
  // An event is still counted but has no invoice behind it, whether or not the Receita totalled
  // it. The case already let through above is a closed month whose total leaves the taker out.
  if (!sistema)
    return [
      'diverge',
      `Foi enviado um evento deste tomador, mas o sistema não tem mais nota dele no mês (cancelada ou mudou de mês). ${SEM_EXCLUSAO}`,
    ]
  if (!receita && batem(sistema, enviado)) return ['aguardando', 'Aguardando a Receita responder.']
  if (!receita)
    return ['diverge', 'O que foi enviado não bate com as notas de hoje: toque em "Preparar o mês" para retificar.']
  // A missing enviado is accepted, since invoices and Receita can still be compared without it.
  if (batem(sistema, receita) && (!enviado || batem(enviado, receita)))
    return [
      'confere',
      `Bate com o ${fonteDaReceita === 'R-9011' ? 'fechamento' : 'retorno'} da Receita (${fonteDaReceita}).`,
    ]
  return [
    'diverge',
    batem(sistema, enviado)
      ? 'O que a Receita totalizou não bate com o que foi enviado. Abra o evento, confira o recibo e fale com o suporte.'
      : 'As notas mudaram depois do envio: toque em "Preparar o mês" para retificar (o mês fechado precisa ser reaberto antes — fale com o contador).',
  ]
}

/** As notas de hoje, o que foi enviado e o que a Receita somou. Os eventos são os de um ambiente só. */
export function conferirMesDaReinf(dados: {
  eventos?: readonly EventoReinf[]
  perApur: Mes
  calculado?: readonly EventoR2020[]
  /** O que outro estabelecimento do CNPJ mandou: vale também para este. */
  fechamentoDeOutro?: FechamentoDaReinf | null
}): ConferenciaDaReinf {
  const { eventos = [], perApur, calculado = [], fechamentoDeOutro } = dados
  const doMes = doMaisVelhoAoMaisNovo(eventos.filter(evento => evento.perApur === perApur))
  // On a repeated taker the last item wins, hence the sorting of doMes just above.
  const porTomador = <T extends { tomadorCnpj?: string }>(itens: readonly T[]) =>
    new Map(itens.map(item => [limparDocumento(item.tomadorCnpj), item]))
  const enviados = porTomador(doMes.filter(evento => evento.tipo === 'R-2020' && estaVivo(evento)))
  const fechamento = fechamentoDoMes(doMes, perApur) ?? fechamentoDeOutro
  const doSistema = porTomador(calculado)
  // Without a closing, each accepted event contributes only the entries of its own taker.
  const naReceita = porTomador(
    fechamento?.prestados ??
      [...enviados].flatMap(
        ([cnpj, { situacao, totalizador }]) =>
          totalizador?.prestados.filter(({ tomadorCnpj }) => situacao === 'aceito' && tomadorCnpj === cnpj) ?? [],
      ),
  )

  // The union of the keys gives one line per taker, even one known to a single source.
  const linhas = [...new Set([...doSistema.keys(), ...enviados.keys(), ...naReceita.keys()])]
    .map((tomadorCnpj): LinhaDaConferenciaReinf => {
      const previa = doSistema.get(tomadorCnpj)
      const evento = enviados.get(tomadorCnpj)
      const prestado = naReceita.get(tomadorCnpj)
      const vistas: TresVistas = {
        sistema: previa ? parDe(previa.totais) : null,
        enviado: evento ? parDe(evento.totais) : null,
        receita: prestado ? { baseCentavos: prestado.baseCentavos, retencaoCentavos: retidoDe(prestado) } : null,
        fonteDaReceita: prestado ? (fechamento ? 'R-9011' : 'R-9001') : null,
      }
      const [situacao, motivo] = julgar(vistas, !!fechamento)
      // An empty name also falls through to the next source, and in the end to the CNPJ.
      const tomadorNome = previa?.tomadorNome || evento?.tomadorNome || tomadorCnpj
      return { tomadorCnpj, tomadorNome, ...vistas, situacao, motivo }
    })
    .sort((a, b) => compararTexto(a.tomadorNome, b.tomadorNome))

  const creditoPrevistoCentavos = somaDe(linhas, ({ sistema }) => sistema?.retencaoCentavos ?? 0)
  const totalizadores = [fechamento, ...[...enviados.values()].map(({ totalizador }) => totalizador)]
  const ilegiveis = somaDe(totalizadores, totalizador => totalizador?.ilegiveis ?? 0)
  // A condition that fails leaves a falsy value here, which the flatMap in the return drops.
  const avisos = [
    ilegiveis > 0 &&
      `A Receita mandou ${ilegiveis} valor(es) que o sistema não conseguiu ler — ficaram fora da conta. Fale com o suporte.`,
    fechamento?.indExistInfo === '3' &&
      creditoPrevistoCentavos > 0 &&
      'A Receita fechou o mês como SEM MOVIMENTO, mas há nota com retenção. O crédito não vai à DCTFWeb: reabra o mês com o contador.',
  ]
  return {
    linhas,
    fechadoNaReceita: !!fechamento,
    creditoPrevistoCentavos,
    creditoConfirmadoCentavos: fechamento ? fechamento.creditoDoCnpjCentavos : null,
    divergencias: linhas.filter(({ situacao }) => situacao === 'diverge' || situacao === 'so_na_receita').length,
    ilegiveis,
    avisos: avisos.flatMap(aviso => aviso || []),
  }
}

/** Por "empresa|mês", e só os da produção: a cada estabelecimento do CNPJ, a sua parte. */
export const creditosConfirmadosPelaReceita = (eventos: readonly EventoReinf[] = []): Map<string, number> =>
  new Map(
    doMaisVelhoAoMaisNovo(eventos)
      .filter(um => um.ambiente === 'producao' && ehFechamento(um) && um.empresaId && ehMes(um.perApur))
      .flatMap(um =>
        [um.empresaId, ...(um.irmas ?? [])].map((id): [string, number] => [
          `${id}|${um.perApur}`,
          somaDosPrestados(prestadosNoFechamento(um, id)),
        ]),
      ),
  )

/**
 * The confirmed credits are spread last and replace the forecast under the same key: 500 forecast
 * and 480 confirmed give 480. `confirmadas` lets the reader tell which kind a value is.
 */
export const juntarCreditos = (previstos: ReadonlyMap<string, number>, confirmados: ReadonlyMap<string, number>) => ({
  mapa: new Map([...previstos, ...confirmados]),
  confirmadas: new Set(confirmados.keys()),
})
