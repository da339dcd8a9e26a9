/*
 * Builds the clock part of the portal on the server for one person and one month. What both
 * calculations share (assignments, posts, contracts, calendars, tolerances) is read first by
 * lerComum; the month's attendance and the bank of hours then run side by side on it. The bank
 * covers the person's history up to the current month, whichever month was asked for.
 * lerDiasParaOlhar reuses the same month calculation to return just the days that need attention.
 */
import type { ParametrosDoDp } from '@/cadastro/parametros'
import type { RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import { calendariosDosPostos } from '@/data/calendario/calendarioDoPosto'
import { diasDoMes, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { algumaSemHorario } from '@/escalas/jornada/horarioDoPosto'
import { lotacoesVividas } from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao, Posto, Turno } from '@/escalas/tipos'
import type { Contrato } from '@/faturamento/tipos'
import { type AparenciasGuardadas, aparenciaDoAparelho, DOCUMENTO_DAS_APARENCIAS } from '@/ponto/aparencia/aparencia'
import { situacaoDoBanco } from '@/ponto/frequencia/bancoDeHoras'
import { type ContextoDaFrequencia, frequenciaDaPessoa } from '@/ponto/frequencia/frequenciaDaPessoa'
import { primeiroMesDosSaldos, saldosDaPessoa } from '@/ponto/frequencia/saldosMensais'
import { lerDiarias, lerFolhasPagas, lerRegistrosDoPonto } from '@/ponto/frequencia/servidor/lerRegistrosDoPonto'
import type { ParteDoPortal, QuemPedeNoPortal } from '../../meu/servidor/quemPede'
import { itemDoDocumento } from '../../moldura/itemPublicado'
import { bancoNoPortal, diasDoPonto, type PontoNoPortal, totaisDoPonto } from '../pontoDoMes'

type Comum = Pick<ContextoDaFrequencia, 'escalas' | 'postos' | 'contratos' | 'calendarios' | 'tolerancias' | 'config'>

/** A escala, os postos e os ajustes com que se julga o ponto de uma pessoa. */
async function lerComum({ contexto: { banco }, ambiente, ficha }: QuemPedeNoPortal): Promise<Comum> {
  const raiz = `orgs/${ambiente}`
  // Neither read needs the other, so they run together; the posts must wait, because their ids
  // come from the assignments.
  const [escalas, parametros] = await Promise.all([
    banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', ficha.id]] }),
    banco.ler<Partial<ParametrosDoDp>>(`${raiz}/config/dp`),
  ])
  // The Set makes a post shared by several assignments cost one read.
  const lidos = await Promise.all(
    [...new Set(lotacoesVividas(escalas).map(({ postoId }) => postoId))].map(id =>
      banco.ler<Posto>(`${raiz}/postos/${id}`),
    ),
  )
  // A post that no longer exists reads as null and is dropped, so the code below can use every
  // entry directly.
  const postos = lidos.filter(posto => posto !== null)
  // Contracts are fetched just when some assignment lacks a timetable. Posts without a contract
  // add nothing, since flatMap flattens the empty array away, and two posts under one contract
  // lead to a single read.
  const idsDosContratos = algumaSemHorario(escalas) ? new Set(postos.flatMap(({ contratoId }) => contratoId || [])) : []
  const contratos = await Promise.all([...idsDosContratos].map(id => banco.ler<Contrato>(`${raiz}/contratos/${id}`)))
  return {
    escalas,
    postos,
    contratos: contratos.filter(contrato => contrato !== null),
    calendarios: calendariosDosPostos(postos, parametros),
    tolerancias: {
      toleranciaAtrasoMin: parametros?.toleranciaAtrasoMin,
      minutosParaFalta: parametros?.minutosParaFalta,
    },
  }
}

async function frequenciaDoMes(quem: QuemPedeNoPortal, comum: Comum, mes: Mes) {
  const { contexto, ambiente, ficha, agora } = quem
  const { banco } = contexto
  // First and last day, both included, bound the reads below; the shift query compares the dates
  // as text.
  const de = diasDoMes(mes)[0]!
  const ate = ultimoDiaDoMes(mes)
  const [registros, diarias, turnos] = await Promise.all([
    lerRegistrosDoPonto(banco, ambiente, { de, ate }, ficha.id),
    lerDiarias(banco, ambiente, { de, ate }, ficha.id),
    banco.buscar<Turno>(`orgs/${ambiente}/turnos`, {
      filtros: [
        ['funcionarioId', '==', ficha.id],
        ['data', '>=', de],
        ['data', '<=', ate],
      ],
    }),
  ])
  // Shifts still unpublished, or with no estado at all, are kept out of the calculation, so the
  // person is not judged by a plan they have not been given.
  const publicados = turnos.filter(({ estado }) => estado && estado !== 'nao-publicado')
  return frequenciaDaPessoa({ ...comum, ...registros, mes, diarias, turnos: publicados }, ficha, new Date(agora))
}

/** Os dias do mês que a pessoa precisa olhar: faltou uma batida, ou o dia inteiro. */
export async function lerDiasParaOlhar(quem: QuemPedeNoPortal, mes: Mes) {
  // The same rule as the screen's list of days to look at. No button names are passed, so nothing
  // here reads the company's own labels.
  const frequencia = await frequenciaDoMes(quem, await lerComum(quem), mes)
  return diasDoPonto(frequencia, quem.hoje).filter(({ pedeAtencao }) => pedeAtencao)
}

async function lerBanco(quem: QuemPedeNoPortal, comum: Comum) {
  const { contexto, ambiente, ficha, hoje, agora } = quem
  const atual = hoje.slice(0, 7)
  // The balance accumulates, so the reads start at the first month that counts and not at the
  // month on screen. For 2026-11 as the current month they run to its last day.
  const primeiro = primeiroMesDosSaldos(ficha.admissao?.slice(0, 7), atual)
  const periodo = { de: `${primeiro}-01`, ate: ultimoDiaDoMes(atual) }
  const [registros, diarias, folhas] = await Promise.all([
    lerRegistrosDoPonto(contexto.banco, ambiente, periodo, ficha.id),
    lerDiarias(contexto.banco, ambiente, periodo, ficha.id),
    lerFolhasPagas(contexto.banco, ambiente, periodo, ficha.id),
  ])
  // Without any punch in the whole period there is no bank to speak of: null makes the screen omit
  // the section, where a zero balance would still show it.
  if (!registros.pontos.size) return null
  const saldos = saldosDaPessoa({ ...comum, ...registros, diarias, folhas }, ficha, primeiro, new Date(agora))
  return bancoNoPortal(situacaoDoBanco({ saldos, hoje }), hoje)
}

export const parteDoPonto: ParteDoPortal<PontoNoPortal> = async (quem, mes) => {
  const { contexto, ambiente, ficha, hoje } = quem
  // Awaited before the rest because both calculations take it; reading it once also keeps them on
  // the same assignments and tolerances.
  const comum = await lerComum(quem)
  const [frequencia, banco, aparencias, publicados] = await Promise.all([
    frequenciaDoMes(quem, comum, mes),
    lerBanco(quem, comum),
    contexto.banco.ler<AparenciasGuardadas>(`orgs/${ambiente}/config/${DOCUMENTO_DAS_APARENCIAS}`),
    contexto.banco.buscar<RespostaDoPublicado>(`orgs/${ambiente}/respostas_dos_publicados`, {
      filtros: [['funcionarioId', '==', ficha.id]],
    }),
  ])
  // The mirror is matched on type and month together, and the first match is used. With none,
  // espelho goes out as null and its section disappears.
  const espelho = publicados
    .map(itemDoDocumento)
    .find(({ tipo, competencia }) => tipo === 'espelho' && competencia === mes)
  // These two decide the warning below. A month that can be calculated carries no avisos key at
  // all, as spreading false adds nothing; otherwise the warning goes with the null totals and
  // gives the reason when there is one.
  const { apuravel, motivoNaoApuravel } = frequencia.freq
  return {
    ok: true,
    dados: {
      ...totaisDoPonto(frequencia),
      aberto: mes >= hoje.slice(0, 7),
      espelho: espelho ? { situacao: espelho.situacao, documentoId: espelho.id } : null,
      dias: diasDoPonto(frequencia, hoje, aparenciaDoAparelho(aparencias, null).botoes),
      banco,
    },
    ...(!apuravel && {
      avisos: [
        `As horas deste mês ainda não se somam${motivoNaoApuravel ? `: ${motivoNaoApuravel}` : ''}. Fale com o RH.`,
      ],
    }),
  }
}
