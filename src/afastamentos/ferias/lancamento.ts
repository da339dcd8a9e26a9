/*
 * Decides from which accrual year a vacation is taken, checks a request against that year's
 * balance and the CLT, and builds the record to save. saldosDosAquisitivos turns the admission
 * date and past records into one balance per year; the chosen balance and the request go into
 * conferenciaDasFerias, and its result, together with both, into montarFerias. montarFerias does
 * not look at erros, so the caller has to do so before saving. Days are ISO strings compared as
 * text, which works for well-formed ones, hence the ehDiaIso checks. No state is kept between
 * calls.
 */
import {
  CANCELADA,
  datasDasFerias,
  diasDeDireitoPorFaltas,
  diasForaDoPrazo,
  feriasQueAdiantamODecimo,
  inicioDoAquisitivo,
  type PeriodoAquisitivo,
  periodoAquisitivo,
  periodoDasFerias,
  prazoLegalDePagamentoDasFerias,
} from '@/cadastro/prazos/periodosDasFerias'
import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, diaDaSemana, ehDiaIso, somarDias } from '@/data/calendario/dias'
import { type Calendario, calendarioDoMes, diasDeAvisoDeFerias } from '@/data/calendario/feriados'
import { DIAS_POR_EXTENSO, diaBr } from '@/data/calendario/textos'
import { pluralizar } from '@/data/texto/basico'
import { type ErrosPorCampo, porCampo } from '@/data/ui/formulario/errosPorCampo'
import type { PeriodoNormalizado } from '@/escalas/jornada/escalaZerada'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import { type ParcelaJaPaga, porqueNaoAdianta } from '../decimo/parcelaJaPaga'
import type { Ferias, LiberacaoDoArt134 } from '../tipos'
import { feriasDeAntesDoSistema, naoSeSabeDasDeAntes, type QuemTiraFerias } from './deAntesDoSistema'

type FeriasDaPessoa = Pick<Ferias, 'inicio' | 'status' | 'diasGozados' | 'diasAbono'> &
  Partial<Pick<Ferias, 'id' | 'aquisitivoDe' | 'fim' | 'faltasNoAquisitivo' | 'adiantar13'>>

const MAXIMO_DE_PERIODOS = 60

/**
 * jaLancados counts days rested and days sold, periodosLancados just the rested ones, and
 * conferenciaDasFerias takes the difference as the days sold. saldo never goes below zero, even
 * when the records add up to more than direito.
 */
export interface AquisitivoComSaldo {
  periodo: PeriodoAquisitivo
  indice: number
  direito: number
  faltas: number
  jaLancados: number
  /** Os dias gozados de cada férias já tirada deste período. */
  periodosLancados: number[]
  saldo: number
  completo: boolean
}

/**
 * Anything but a finite number counts as 0, and so does a negative, so the sums never become NaN;
 * 9.6 becomes 10.
 */
const diasDe = (valor: unknown): number =>
  typeof valor === 'number' && Number.isFinite(valor) ? Math.max(0, Math.round(valor)) : 0

/**
 * Cada ano completo e o que está correndo. Registros antigos não dizem o período; cada um conta no primeiro em que couber.
 * Quem não lê os dias de falta fica com os que as férias já marcadas anotaram.
 */
export function saldosDosAquisitivos(
  admissao: Dia | undefined,
  registros: readonly FeriasDaPessoa[],
  hoje: Dia,
  datasDeFalta?: readonly Dia[],
): AquisitivoComSaldo[] {
  const saldos: AquisitivoComSaldo[] = []
  if (!ehDiaIso(admissao) || !ehDiaIso(hoje)) return saldos
  // De quem foi readmitido, as do contrato anterior acabaram com ele.
  const valem = registros.filter(({ status, inicio }) => status !== CANCELADA && inicio >= admissao)
  // Oldest first, because the loop hands them out in this order. filter has already made a new
  // array, so neither sort nor the later shift touches the caller's registros.
  const semPeriodo = valem
    .filter(({ aquisitivoDe }) => !ehDiaIso(aquisitivoDe?.slice(0, 10)))
    .sort((a, b) => a.inicio.localeCompare(b.inicio))
  // An empty list means no absences; undefined means they were not read, and just then do the
  // noted ones count.
  const faltasLidas = datasDeFalta?.map(dia => dia.slice(0, 10)).filter(ehDiaIso)

  for (let indice = 0; indice < MAXIMO_DE_PERIODOS; indice++) {
    const periodo = periodoAquisitivo(admissao, indice)
    if (!periodo) break
    const { inicioISO, fimISO } = periodo
    const deste = valem.filter(({ aquisitivoDe }) => inicioDoAquisitivo(admissao, aquisitivoDe) === inicioISO)
    // The highest note, not the sum, since montarFerias writes the year's total into each record.
    // The 0 keeps Math.max from giving -Infinity when the year has no records. Undated records
    // join afterwards, so their notes are not used.
    const anotadas = Math.max(0, ...deste.map(({ faltasNoAquisitivo }) => diasDe(faltasNoAquisitivo)))
    const faltas = faltasLidas?.filter(dia => dia >= inicioISO && dia <= fimISO).length ?? anotadas
    const direito = diasDeDireitoPorFaltas(faltas)
    const somar = () => deste.reduce((soma, f) => soma + diasDe(f.diasGozados) + diasDe(f.diasAbono), 0)
    // Undated records enter whole until the year's entitlement is reached, and the rest wait for
    // the next year. With 30 days due, 20 and 10 fill the first year exactly; 20 and 15 would make
    // 35, and the saldo stops at 0.
    while (somar() < direito && semPeriodo.length) deste.push(semPeriodo.shift()!)
    const jaLancados = somar()
    const completo = fimISO < hoje
    const saldo = Math.max(0, direito - jaLancados)
    const periodosLancados = deste.map(({ diasGozados }) => diasDe(diasGozados)).filter(dias => dias > 0)
    saldos.push({ periodo, indice, direito, faltas, jaLancados, periodosLancados, saldo, completo })
    if (!completo) break
  }
  return saldos
}

/** De que período saem as próximas férias: o primeiro ano completo com saldo, ou o que está correndo. */
export const primeiroComSaldo = (saldos: readonly AquisitivoComSaldo[]): AquisitivoComSaldo | null =>
  saldos.find(({ completo, saldo }) => !completo || saldo > 0) ?? null

export const periodoAquisitivoComSaldo = (
  ...pedido: Parameters<typeof saldosDosAquisitivos>
): AquisitivoComSaldo | null => primeiroComSaldo(saldosDosAquisitivos(...pedido))

/** Os anos de que podem sair umas férias que começam nesse dia. */
export function saldosParaLancar(
  ficha: QuemTiraFerias,
  registros: readonly FeriasDaPessoa[],
  hoje: Dia,
  datasDeFalta: readonly Dia[],
  inicio: Dia,
): AquisitivoComSaldo[] {
  const { acertadas } = feriasDeAntesDoSistema(ficha, registros, datasDeFalta)
  // The copy keeps splice from changing the array that feriasDeAntesDoSistema returned. Taking one
  // settled entry out frees its days for the vacation being recorded, which would otherwise count
  // twice. If no entry's year ended before inicio, findLastIndex gives -1 and Math.max turns it
  // into 0, the first entry; a bare -1 would make splice cut the last.
  const deAntes = [...acertadas]
  // As que começaram antes de a pessoa vir para cá são das que se acertaram: do último ano que então estava completo.
  if (inicio < (pontoDesdeDaPessoa(ficha) ?? ''))
    deAntes.splice(
      Math.max(
        0,
        deAntes.findLastIndex(({ aquisitivoAte }) => aquisitivoAte < inicio),
      ),
      1,
    )
  return saldosDosAquisitivos(ficha.admissao, [...registros, ...deAntes], hoje, datasDeFalta)
}

/** As marcadas para depois de uma saída confirmada: o termo já indenizou os dias delas. */
export const pagasNaRescisao = (
  { inicio }: Pick<Ferias, 'inicio'>,
  { rescisaoId, desligamentoEm }: Pick<Funcionario, 'rescisaoId' | 'desligamentoEm'>,
): boolean => !!rescisaoId && !!desligamentoEm && inicio > desligamentoEm

const DOMINGO = 0

export interface DiaProtegido {
  dia: Dia
  motivo: string
}

const nomeDoFeriado = (dia: Dia, feriados?: Calendario): string | undefined =>
  calendarioDoMes(dia.slice(0, 7), feriados).nomes.get(dia)

/** Dos que a empresa digita só se sabe o dia: são os da cidade, que o calendário não traz. */
const SEM_NOME = 'Feriado'

/** CLT, art. 134, § 3º: férias não começam nos dois dias que antecedem feriado ou repouso semanal. */
export function diaProtegidoPeloArt134(
  inicio: Dia,
  feriados?: Calendario,
  diasDeRepouso: readonly number[] = [],
): DiaProtegido | null {
  if (!ehDiaIso(inicio)) return null
  // A list of rest days replaces Sunday rather than adding to it; an empty one falls back to
  // Sunday.
  const repousos = diasDeRepouso.length ? diasDeRepouso : [DOMINGO]
  // The nearer day is tried first, and on the same day a holiday wins over a rest day, so one
  // reason comes back. The start itself is not tested here; inicioSugeridoDasFerias does that on
  // its own.
  for (const dia of [somarDias(inicio, 1), somarDias(inicio, 2)]) {
    const feriado = nomeDoFeriado(dia, feriados)
    if (feriado)
      return { dia, motivo: `${diaBr(dia)} é feriado (${feriado === SEM_NOME ? 'feriado do município' : feriado})` }
    const semana = diaDaSemana(dia)
    if (repousos.includes(semana))
      return { dia, motivo: `${diaBr(dia)} é ${DIAS_POR_EXTENSO[semana]}, dia de repouso semanal` }
  }
  return null
}

const TENTATIVAS = 21

/** O primeiro dia que a lei aceita, dando tempo para o aviso; de quem sai no mesmo dia, nos feriados de todos. */
export function inicioSugeridoDasFerias(base: Dia, deTodos: readonly (Calendario | undefined)[] = [undefined]): Dia {
  const primeiro = somarDias(base, diasDeAvisoDeFerias)
  if (!primeiro) return ''
  // every is true for an empty list, so the default [undefined] matters: it makes the art. 134
  // test run once even when no calendar is given.
  const serve = (dia: Dia) =>
    diaDaSemana(dia) !== DOMINGO &&
    deTodos.every(feriados => !nomeDoFeriado(dia, feriados) && !diaProtegidoPeloArt134(dia, feriados))
  // When none of the 21 candidates serves, the first is returned all the same, so a suggestion
  // still has to go through conferenciaDasFerias.
  return Array.from({ length: TENTATIVAS }, (_, i) => somarDias(primeiro, i)).find(serve) ?? primeiro
}

export interface PedidoDeFerias {
  inicio: Dia
  dias: number
  abono: number
  adiantar13: boolean
  comunicadoEm?: Dia
  liberacaoArt134?: Pick<LiberacaoDoArt134, 'motivo' | 'porUid' | 'porNome' | 'em'>
}

const LETRAS_DO_MOTIVO = 10

/**
 * Spaces at the ends do not count towards the ten characters, and em may be a full timestamp,
 * since just its date part is tested.
 */
const liberacaoArt134Valida = (liberacao: PedidoDeFerias['liberacaoArt134']): boolean =>
  !!liberacao &&
  liberacao.motivo.trim().length >= LETRAS_DO_MOTIVO &&
  liberacao.porUid.trim() !== '' &&
  ehDiaIso(liberacao.em.slice(0, 10))

type CampoDasFerias = 'inicio' | 'dias' | 'abono' | 'adiantar13'
type Problema = { campo: CampoDasFerias; texto: string }
const comCampos = (lista: readonly Problema[]) => ({
  erros: lista.map(({ texto }) => texto),
  errosPorCampo: porCampo(lista),
})
/**
 * A condition that fails passes false and gets an empty array back, so the checks can be spread
 * into one list.
 */
const em = (campo: CampoDasFerias, texto: string | false | null | undefined): Problema[] =>
  texto ? [{ campo, texto }] : []

export interface ConferenciaDasFerias {
  /** O primeiro é o que se mostra. */
  erros: string[]
  errosPorCampo: ErrosPorCampo<CampoDasFerias>
  fimISO: Dia
  pagarAteISO: Dia
  /** Os que caem depois do prazo de conceder. */
  diasEmDobro: number
  retroativo: boolean
  travaArt134: { dia: Dia; motivo: string; liberada: boolean } | null
}

interface FeriasAConferir {
  ficha: QuemTiraFerias & Pick<Funcionario, 'desligamentoEm'>
  pedido: PedidoDeFerias
  aquisitivo: AquisitivoComSaldo | null
  registrosDaPessoa: readonly FeriasDaPessoa[]
  hoje: Dia
  /** Os de `feriadosDeQuemSai`. */
  feriados?: Calendario
  diasDeRepouso?: readonly number[]
  /** Os de `periodosAfastada`. */
  afastada?: readonly PeriodoNormalizado[]
  /** As de `parcelasJaPagas`. */
  parcelasDoDecimo?: readonly ParcelaJaPaga[]
}

/** As que já tinham começado quando o afastamento veio aconteceram: quem as lança depois conta o que houve. */
function afastamentoNasFerias({ pedido: { inicio }, afastada = [], hoje }: FeriasAConferir, fimISO: Dia) {
  // Both conditions are needed. A vacation from 5 May recorded on 1 June, with a leave from 20
  // May, goes through; one from 9 June with a leave from 1 July has not begun on 1 June, so it is
  // refused.
  const jaComecadas = (desde: Dia) => inicio < hoje && inicio < desde
  const periodo = afastada.find(
    ({ inicio: desde, fim }) => desde <= fimISO && (!fim || fim >= inicio) && !jaComecadas(desde),
  )
  if (!periodo) return null
  const quando = periodo.fim ? `de ${diaBr(periodo.inicio)} a ${diaBr(periodo.fim)}` : `desde ${diaBr(periodo.inicio)}`
  return `A pessoa está afastada ${quando}: marque as férias para depois.`
}

function decimoJaAdiantado(conferir: FeriasAConferir): string | null {
  const { ficha, pedido, registrosDaPessoa, parcelasDoDecimo = [], hoje } = conferir
  if (!pedido.adiantar13) return null
  const ano = pedido.inicio.slice(0, 4)
  const outra = feriasQueAdiantamODecimo(registrosDaPessoa, ano, ficha.admissao)
  return outra
    ? `A 1ª parcela do 13º de ${ano} já se adianta nas férias de ${diaBr(outra.inicio)}.`
    : porqueNaoAdianta(parcelasDoDecimo, pedido, ficha.admissao, hoje)
}

const MAIOR_PARTE_MINIMA = 14
const PARTE_MINIMA = 5
const PARTES_MAXIMAS = 3

/** CLT, art. 134, § 1º: até três partes, uma de pelo menos 14 dias e nenhuma com menos de 5. */
function errosDasPartes(dias: number, { periodosLancados, saldo }: AquisitivoComSaldo, abono: number): string[] {
  const partes = [...periodosLancados, dias]
  // Negative when the request exceeds the balance; the rules on leftovers then stay silent, and
  // conferenciaDasFerias reports the excess.
  const sobra = saldo - dias - abono
  const aindaCabeUmaMaior = sobra >= MAIOR_PARTE_MINIMA
  // The 14-day part may still come later, so its absence is an error only once the remainder
  // cannot hold it. Of 30 days, a first part of 10 leaves 20 and passes; a second of 10 leaves 10
  // and is refused. A balance under 5 days may be taken whole, which is why dias < saldo is tested
  // too.
  return [
    ...(partes.length > PARTES_MAXIMAS ? ['As férias de um período se dividem em até três partes.'] : []),
    ...(dias < PARTE_MINIMA && dias < saldo ? ['Cada parte das férias tem pelo menos 5 dias corridos.'] : []),
    ...(sobra > 0 && sobra < PARTE_MINIMA
      ? [`Sobrariam ${pluralizar(sobra, 'dia', 'dias')} de saldo, e cada parte das férias tem pelo menos 5.`]
      : []),
    ...(sobra >= PARTE_MINIMA && partes.length === PARTES_MAXIMAS
      ? [`Sobrariam ${sobra} dias de saldo, e esta já é a terceira parte, que é a última.`]
      : []),
    ...(Math.max(...partes) < MAIOR_PARTE_MINIMA && saldo >= MAIOR_PARTE_MINIMA && !aindaCabeUmaMaior
      ? ['Uma das partes das férias tem de ter pelo menos 14 dias corridos.']
      : []),
  ]
}

export function conferenciaDasFerias(conferir: FeriasAConferir): ConferenciaDasFerias {
  const { ficha, pedido, aquisitivo, registrosDaPessoa, hoje, feriados, diasDeRepouso } = conferir
  const { inicio, dias, abono } = pedido
  const vazia = { fimISO: '', pagarAteISO: '', diasEmDobro: 0, retroativo: false, travaArt134: null }
  // This exit and the two after it return a single error with blank results, because the steps
  // below need a valid start, a balance and an answer about earlier vacations.
  if (!ehDiaIso(inicio)) return { ...vazia, ...comCampos(em('inicio', 'Escolha o dia em que as férias começam.')) }
  if (!aquisitivo)
    return {
      ...vazia,
      ...comCampos(em('inicio', 'A ficha não tem data de admissão: sem ela não há período aquisitivo.')),
    }
  if (feriasDeAntesDoSistema(ficha, registrosDaPessoa).semResposta.length)
    return { ...vazia, ...comCampos(em('inicio', naoSeSabeDasDeAntes(ficha))) }

  const { fimISO } = datasDasFerias(inicio, dias)
  const protegido = diaProtegidoPeloArt134(inicio, feriados, diasDeRepouso)
  const travaArt134 = protegido && { ...protegido, liberada: liberacaoArt134Valida(pedido.liberacaoArt134) }
  const outra = registrosDaPessoa
    .flatMap(f => periodoDasFerias(f) ?? [])
    .find(p => p.inicio <= fimISO && p.fim >= inicio)
  const { periodo, direito, saldo, jaLancados, periodosLancados } = aquisitivo
  // With 14 days rested and 10 sold, jaLancados is 24 and vendidos 10, so nothing is left of the
  // third of 30. The third is taken from direito, not from saldo: 24 days due allow 8.
  const vendidos = jaLancados - periodosLancados.reduce((soma, gozados) => soma + gozados, 0)
  const abonoMaximo = Math.max(0, Math.floor(direito / 3) - vendidos)
  const saida = ficha.desligamentoEm?.slice(0, 10)

  // The order counts, since the first error is the one shown: amounts come before dates. With dias
  // at 0 the rules on parts are skipped, so a missing number does not also draw complaints about
  // its size.
  const problemas = [
    ...em('dias', dias < 1 && 'Diga quantos dias a pessoa vai descansar.'),
    ...em(
      'dias',
      dias + abono > saldo &&
        `O saldo deste período é de ${pluralizar(saldo, 'dia', 'dias')}, e o pedido soma ${dias + abono}.`,
    ),
    ...em(
      'abono',
      abono > abonoMaximo &&
        `Dá para vender até um terço das férias: ${pluralizar(abonoMaximo, 'dia', 'dias')}${vendidos ? `, porque ${vendidos} já foram vendidos` : ''} (CLT, art. 143).`,
    ),
    ...(dias >= 1 ? errosDasPartes(dias, aquisitivo, abono).flatMap(texto => em('dias', texto)) : []),
    ...em('adiantar13', decimoJaAdiantado(conferir)),
    ...em('inicio', outra && `Já há férias de ${diaBr(outra.inicio)} a ${diaBr(outra.fim)}.`),
    ...em('inicio', afastamentoNasFerias(conferir, fimISO)),
    ...em(
      'inicio',
      ehDiaIso(saida) && fimISO > saida && `A pessoa sai em ${diaBr(saida)}, antes do fim destas férias.`,
    ),
    ...em(
      'inicio',
      travaArt134 &&
        !travaArt134.liberada &&
        `As férias não podem começar em ${diaBr(inicio)}: ${travaArt134.motivo} (CLT, art. 134, § 3º). Escolha outro dia ou libere com o motivo.`,
    ),
  ]
  return {
    ...comCampos(problemas),
    fimISO,
    pagarAteISO: prazoLegalDePagamentoDasFerias(inicio, feriados),
    diasEmDobro: diasForaDoPrazo({ inicio, diasGozados: dias, concessivoAte: periodo.concessivoAteISO }),
    retroativo: inicio < hoje,
    travaArt134,
  }
}

/**
 * conferencia has to come from this same pedido and aquisitivo, since the end date and the
 * protected day are taken from it.
 */
interface FeriasAMontar {
  funcionario: Pick<Funcionario, 'id' | 'nome' | 'empresaId'>
  pedido: PedidoDeFerias
  aquisitivo: AquisitivoComSaldo
  conferencia: ConferenciaDasFerias
}

export function montarFerias({ funcionario, pedido, aquisitivo, conferencia }: FeriasAMontar): Omit<Ferias, 'id'> {
  // faltas is stored with the vacation so that saldosDosAquisitivos can fall back on it when the
  // absences are not read.
  const { periodo, faltas } = aquisitivo
  const { liberacaoArt134: liberacao, comunicadoEm } = pedido
  // A release sent along with a start that art. 134 does not bar is left out of the record.
  const { travaArt134 } = conferencia
  const ciencia = comunicadoEm?.slice(0, 10)
  return {
    funcionarioId: funcionario.id,
    funcionarioNome: funcionario.nome,
    empresaId: funcionario.empresaId ?? '',
    aquisitivoDe: periodo.inicioISO,
    aquisitivoAte: periodo.fimISO,
    concessivoAte: periodo.concessivoAteISO,
    faltasNoAquisitivo: faltas,
    inicio: pedido.inicio.slice(0, 10),
    fim: conferencia.fimISO,
    diasGozados: pedido.dias,
    diasAbono: pedido.abono,
    adiantar13: pedido.adiantar13,
    status: 'Programada',
    ...(ehDiaIso(ciencia) && { comunicadoEm: ciencia }),
    ...(travaArt134?.liberada &&
      liberacao && {
        liberacaoArt134: {
          motivo: liberacao.motivo.trim(),
          porUid: liberacao.porUid,
          ...(liberacao.porNome && { porNome: liberacao.porNome }),
          em: liberacao.em,
          regra: 'CLT art. 134 §3º' as const,
          diaProtegido: travaArt134.dia,
        },
      }),
  }
}
