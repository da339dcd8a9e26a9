import type { Ocorrencia } from '@/afastamentos/tipos'
import { noContratoDoMes } from '@/cadastro/contrato/noContratoDoMes'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { type Dia, type Mes, ultimoDiaDoMes } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { chaveDoDia } from '@/escalas/agenda/celulas'
import { folgasDadas } from '@/escalas/agenda/dia/folgaNoDia'
import { type LinhaDeCobertura, minutosEntreHorarios } from '@/escalas/agenda/efetivo'
import { ausenciaDeCadaDia, ausenciasDaFrequencia } from '@/escalas/agenda/rotulosDeAusencia'
import { daPessoa, type Registros } from '@/escalas/batidas/registrosDoPonto'
import { type FeriasConferidas, feriasNoDia } from '@/escalas/conferir/ausencias'
import { diasAjustadosValidos, escalaSemRegra, horarioValido } from '@/escalas/jornada/escala'
import { periodoNaData } from '@/escalas/jornada/escalaZerada'
import { escalaDeCiclo } from '@/escalas/jornada/familiaDaEscala'
import { pontoDesdeDaPessoa } from '@/escalas/jornada/jornadaParaFrequencia'
import { folgaNaData, jornadaNaData } from '@/escalas/jornada/jornadaPorData'
import { diaEmQueFoiCriada, diaEmQueFoiEncerrada, lotacaoEmVigor } from '@/escalas/jornada/lotacao'
import { umaLotacaoNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import {
  jaNoPrimeiroPosto,
  lotacoesVividas,
  passagensDaPessoa,
  SEM_FIM,
  semOsPostosDeAntes,
} from '@/escalas/jornada/lotacoesVividas'
import type { Lotacao } from '@/escalas/tipos'
import { diasDoPeriodo } from '@/ponto/folhaManual/periodo'
import { diasSemLotacao } from '@/ponto/frequencia/diasSemLotacao'
import type { AjusteDeFrequencia } from '@/ponto/tipos'
import type { LotacaoIgnorada, TurnoPrevisto } from './tipos'

type Ficha = Partial<
  Pick<
    Funcionario,
    'nome' | 'cargo' | 'vinculo' | 'admissao' | 'desligamentoEm' | 'contratosAnteriores' | 'pontoDesde' | 'criadoEm'
  >
>

export interface PedidoDosTurnos {
  competencia: Mes
  /** Todas as de cada pessoa, de qualquer posto: é por elas que se sabe quando alguém foi transferido. */
  lotacoes: readonly Lotacao[]
  postosIds?: ReadonlySet<string>
  fichaDe: (funcionarioId: string) => Ficha | undefined
  /** O posto fechou nesse dia ou era de outro cliente, ou é a jornada da pessoa que nele folga. */
  semTurno?: (postoId: string, dia: Dia, doDia: Lotacao) => boolean
  /** Quanta gente o cliente comprou para o posto; sem isso, quem se afasta deve sempre o turno. */
  vendidos?: (postoId: string, dia: Dia) => number
  /** O que o posto pede em cada dia: só sai o turno que é a mais do que isso. */
  pedidas?: (postoId: string, dia: Dia) => readonly LinhaDeCobertura[]
  ferias?: Registros<FeriasConferidas>
  ocorrencias?: Registros<Ocorrencia>
  /** O que o DP disse dos dias do mês. */
  ajustes?: Registros<AjusteDeFrequencia>
  /** Se a pessoa veio ao posto nesse dia, sem ser para cobrir alguém. */
  jaVinha?: (postoId: string, dia: Dia, funcionarioId: string) => boolean
}

interface NaEquipe {
  funcionarioId: string
  deveTurnos: boolean
  afastadoDesde?: Dia
  /** Por férias ou pela escala zerada, e não por uma ausência de alguns dias. */
  porPeriodo?: boolean
}

interface NoPosto {
  vendidos: number
  pedidas: readonly LinhaDeCobertura[]
}

/** Entre a troca da manhã e a da noite há mais do que isto: quem entra a outra hora não está no lugar de ninguém desta. */
const MESMO_TURNO_MIN = 6 * 60

const noMesmoTurno = (entrada: string | undefined, outra: string): boolean =>
  (minutosEntreHorarios(entrada, outra) ?? 0) <= MESMO_TURNO_MIN

const pedidosAEssaHora = (pedidas: readonly LinhaDeCobertura[], { horario }: TurnoPrevisto): number =>
  somaDe(
    pedidas.filter(({ horaInicio }) => noMesmoTurno(horaInicio, horario)),
    ({ previsto }) => previsto,
  )

/** De quem folga só neste dia, o cliente espera o turno enquanto o posto pedir mais gente do que a que fica; se não diz quanta, sempre. */
function comAsFolgasPorCobrir(
  doDia: readonly TurnoPrevisto[],
  deFolga: ReadonlySet<TurnoPrevisto>,
  { vendidos, pedidas }: NoPosto,
) {
  if (!vendidos) return doDia
  const ficam = new Set(doDia.filter(turno => !deFolga.has(turno)))
  for (const turno of doDia) {
    const aEssaHora = [...ficam].filter(({ horario }) => noMesmoTurno(turno.horario, horario))
    if (aEssaHora.length < pedidosAEssaHora(pedidas, turno)) ficam.add(turno)
  }
  return doDia.filter(turno => ficam.has(turno))
}

/**
 * Com mais gente do que se vendeu, os turnos de quem se afastou só se devem até ao que o posto pede: alguém foi posto no lugar dele, ou
 * o cliente comprou menos nesses dias. Quem se afastou primeiro foi o primeiro a deixar de fazer falta.
 */
function semOsQueSobram(doDia: readonly TurnoPrevisto[], equipe: readonly NaEquipe[], { vendidos, pedidas }: NoPosto) {
  const pedidos = (linhas: readonly LinhaDeCobertura[]) => somaDe(linhas, ({ previsto }) => previsto)
  const devem = equipe.filter(({ deveTurnos }) => deveTurnos)
  let sobram = vendidos ? Math.min(devem.length - vendidos, doDia.length - pedidos(pedidas)) : 0
  if (sobram <= 0) return doDia
  const desde = new Map(devem.flatMap(um => (um.afastadoDesde ? [[um.funcionarioId, um.afastadoDesde] as const] : [])))
  const presentes = doDia.filter(({ funcionarioId }) => !desde.has(funcionarioId))
  const ficam = new Set(doDia)
  const afastados = doDia.filter(({ funcionarioId }) => desde.has(funcionarioId))
  const aOrdem = (turno: TurnoPrevisto) => desde.get(turno.funcionarioId)!
  for (const turno of afastados.sort((a, b) => aOrdem(a).localeCompare(aOrdem(b)))) {
    const aEssaHora = ({ horario }: TurnoPrevisto) => noMesmoTurno(turno.horario, horario)
    const pede = pedidosAEssaHora(pedidas, turno)
    const noLugarDele = presentes.findIndex(aEssaHora)
    if (!sobram || (noLugarDele < 0 && [...ficam].filter(aEssaHora).length <= pede)) continue
    if (noLugarDele >= 0) presentes.splice(noLugarDele, 1)
    ficam.delete(turno)
    sobram--
  }
  return [...ficam]
}

/** As que valiam no dia, cada uma no posto em que então estava: quem mudou deve turnos a um até a véspera, e ao outro dali em diante. */
function lotacoesDoDia(dela: readonly Lotacao[], id: string, { desligamentoEm }: Ficha, dia: Dia): readonly Lotacao[] {
  if (dela.every(lotacaoEmVigor))
    return passagensDaPessoa(dela).flatMap(({ lotacao, inicio }) => (inicio <= dia ? lotacao : []))
  const valia = umaLotacaoNoPeriodo(dela, { id, desligamentoEm }, { de: dia, ate: dia })
  if (!valia) return []
  const jaExistia = (outra: Lotacao) => {
    const criada = diaEmQueFoiCriada(outra)
    return criada ? criada <= dia : lotacaoEmVigor(valia)
  }
  const aindaValia = (outra: Lotacao) => lotacaoEmVigor(outra) || dia < diaEmQueFoiEncerrada(outra)
  return [valia, ...dela.filter(outra => outra.id !== valia.id && aindaValia(outra) && jaExistia(outra))]
}

/** Cada posto em que uma lotação esteve, como uma lotação à parte. */
function trechosDe(lotacao: Lotacao) {
  const trechos = lotacoesVividas([lotacao])
  return {
    trechos,
    noDia: (dia: Dia) => trechos.find(trecho => dia < (diaEmQueFoiEncerrada(trecho) || SEM_FIM)) ?? trechos.at(-1)!,
  }
}

const PELO_DP = { uid: '', nome: 'DP', em: '' }

/** A folga que o DP lançou, em Frequência ou em Ausências, vale como a que a agenda dá: outro dia pode ter ficado no lugar dela. */
function comAsFolgasDoDp(lotacao: Lotacao, { admissao }: Ficha, lancadas: readonly Dia[]): Lotacao {
  if (!lancadas.length) return lotacao
  const ajustados = diasAjustadosValidos(lotacao.diasAjustados)
  const jornada = { ...lotacao, diaBase: lotacao.diaBase || admissao }
  const novas = lancadas.filter(dia => !ajustados.some(({ data }) => data === dia) && !folgaNaData(jornada, dia, false))
  return {
    ...lotacao,
    diasAjustados: [...ajustados, ...novas.map(data => ({ data, trabalha: false, por: PELO_DP }))],
  }
}

const porQueNaoSeApura = ({ tipoJornada }: Lotacao): string =>
  escalaDeCiclo(tipoJornada)
    ? `${tipoJornada} sem data-base — sem ela o sistema não sabe em que dias há trabalho. Preencha na lotação.`
    : `jornada "${tipoJornada || 'não informada'}" sem dias de folga declarados — declare as folgas na lotação.`

const noVinculo = ({ admissao, desligamentoEm }: Ficha, data: Dia): boolean =>
  data >= (admissao || data) && data <= (desligamentoEm || data)

/** `dias` traz a lotação com a jornada de cada dia em que ela valeu. As folgas dadas ficam entre os dias trabalhados. */
function medirLotacao(
  lotacao: Lotacao,
  ficha: Ficha,
  dias: readonly { data: Dia; doDia: Lotacao }[],
  dadas: ReadonlySet<Dia>,
) {
  const fora = (motivo: LotacaoIgnorada['motivo'], porque: string) => ({ trabalhados: [], fora: { motivo, porque } })
  if (!dias.length && !lotacaoEmVigor(lotacao))
    return fora('inativa', 'lotação encerrada neste posto — não exige turno no período.')
  if (ehFreelancer({ vinculo: ficha.vinculo, tipoJornada: lotacao.tipoJornada }))
    return fora('freelancer', 'freelancer — quem diz que ele trabalhou é o turno daquela noite, não a lotação.')
  const doVinculo = dias.filter(({ data }) => noVinculo(ficha, data))
  if (dias.length && !doVinculo.length)
    return fora('fora-do-vinculo', 'o vínculo não alcança este período (admissão ou desligamento fora do mês).')
  const folga = (doDia: Lotacao, data: Dia) =>
    folgaNaData(dadas.has(data) ? { ...doDia, diasAjustados: [] } : doDia, data, false)
  const semRegra = doVinculo.find(({ doDia }) => escalaSemRegra(doDia))
  return {
    trabalhados: doVinculo.filter(({ data, doDia }) => !escalaSemRegra(doDia) && !folga(doDia, data)),
    fora: semRegra && fora('jornada-nao-apuravel', porQueNaoSeApura(semRegra.doDia)).fora,
  }
}

/** A escala zerada e as ausências não tiram o turno: a pessoa se afastou, mas o posto continua devido ao cliente, até alguém ficar no lugar dela. */
export function turnosPrevistosDasLotacoes(pedido: PedidoDosTurnos) {
  const { competencia, lotacoes, postosIds, fichaDe, semTurno, vendidos, pedidas } = pedido
  const { ferias = [], ocorrencias = [], ajustes = [], jaVinha = () => false } = pedido
  const diasDoMes = diasDoPeriodo(`${competencia}-01`, ultimoDiaDoMes(competencia))
  const medida = ({ postoId }: Lotacao) => !!postoId && (!postosIds || postosIds.has(postoId))
  const porChave = new Map<string, TurnoPrevisto>()
  const ignoradas: LotacaoIgnorada[] = []
  const deFolga = new Set<TurnoPrevisto>()
  /** Quem estava em cada posto e dia, trabalhasse nele ou folgasse. */
  const equipes = new Map<string, NaEquipe[]>()
  const porPessoa = agruparPor(jaNoPrimeiroPosto(lotacoes), lotacao => lotacao.funcionarioId)
  for (const [funcionarioId, gravadas] of porPessoa) {
    if (!funcionarioId) continue
    const ficha = noContratoDoMes(fichaDe(funcionarioId) ?? {}, competencia)
    const asFerias = daPessoa(ferias, funcionarioId)
    const ausencias = ausenciaDeCadaDia([
      ...daPessoa(ocorrencias, funcionarioId),
      ...ausenciasDaFrequencia(daPessoa(ajustes, funcionarioId)),
    ])
    const folgasDoDp = diasDoMes.filter(dia => {
      const ausencia = ausencias.get(chaveDoDia(funcionarioId, dia))
      return ausencia?.folga && ausencia.aprovacao !== 'pendente'
    })
    const comTrechos = gravadas.map(gravada => {
      const lotacao = comAsFolgasDoDp(semOsPostosDeAntes(gravada, gravadas), ficha, folgasDoDp)
      return { lotacao, ...trechosDe(lotacao) }
    })
    const medidas = comTrechos.flatMap(({ trechos }) => trechos.filter(medida))
    if (!medidas.length) continue
    // Qual delas valia em cada dia não depende do posto: a que mudou dele é uma só, do começo ao fim; a que se reabriu são duas.
    const valeram = comTrechos.flatMap(({ lotacao, noDia }) =>
      lotacoesVividas([{ ...lotacao, anteriores: undefined }]).map(uma => ({
        lotacao: { ...uma, status: lotacaoEmVigor(uma) ? 'Ativo' : 'Inativo' } satisfies Lotacao,
        noDia,
      })),
    )
    const dela = valeram.map(({ lotacao }) => lotacao)
    const trechoNoDia = new Map(valeram.map(({ lotacao, noDia }) => [lotacao.id, noDia]))
    // Quem só depois foi para o posto não lhe devia os dias em que não estava em nenhum, e outro estava no lugar.
    const veio = (dia: Dia) => medidas.some(({ postoId }) => jaVinha(postoId, dia, funcionarioId))
    const semLotacao = diasSemLotacao(gravadas, competencia, () => diasDoMes.filter(veio))
    const livre = (dia: Dia) => semLotacao.some(({ de, ate }) => de <= dia && dia <= ate) && !veio(dia)
    const pontoDesde = pontoDesdeDaPessoa(ficha) ?? SEM_FIM
    const naEscala = diasDoMes.filter(dia => dia < pontoDesde || !livre(dia))
    const vividos = naEscala.flatMap(data =>
      lotacoesDoDia(dela, funcionarioId, ficha, data).map(lotacao => {
        const { id } = trechoNoDia.get(lotacao.id)!(data)
        const jornada = jornadaNaData(lotacao, data)
        return { data, doDia: { ...jornada, id, diaBase: jornada.diaBase || ficha.admissao, jornadasAnteriores: [] } }
      }),
    )
    const porDia = agruparPor(vividos, ({ data }) => data)
    /** Quem divide a semana por vários postos não está no lugar de ninguém nos dias em que é esperado noutro. */
    const soDeOutro = ({ data, doDia }: (typeof vividos)[number]) =>
      porDia.get(data)!.length > 1 && folgaNaData(doDia, data, false)
    for (const lotacao of medidas) {
      const { postoId } = lotacao
      const nome = lotacao.funcionarioNome || ficha.nome || 'Colaborador'
      const dias = vividos.filter(({ doDia }) => doDia.id === lotacao.id)
      const deDiaria = ehFreelancer({ vinculo: ficha.vinculo, tipoJornada: lotacao.tipoJornada })
      for (const { data, doDia } of dias) {
        const equipe = equipes.get(`${postoId} ${data}`) ?? []
        if (!noVinculo(ficha, data) || equipe.some(um => um.funcionarioId === funcionarioId)) continue
        const periodo = periodoNaData(doDia.escalaZerada, data) ?? feriasNoDia(asFerias, data)
        const ausente = ausencias.has(chaveDoDia(funcionarioId, data))
        equipe.push({
          funcionarioId,
          deveTurnos: !deDiaria && !escalaSemRegra(doDia) && !soDeOutro({ data, doDia }),
          afastadoDesde: periodo?.inicio ?? (ausente ? data : undefined),
          porPeriodo: !!periodo,
        })
        equipes.set(`${postoId} ${data}`, equipe)
      }
      const dadas = folgasDadas(lotacao.diasAjustados)
      const { trabalhados, fora } = medirLotacao(lotacao, ficha, dias, dadas)
      if (fora)
        ignoradas.push({ funcionarioId, nome, postoId, motivo: fora.motivo, explicacao: `${nome}: ${fora.porque}` })
      for (const { data, doDia } of trabalhados) {
        const chave = `${postoId} ${data} ${funcionarioId}`
        if (porChave.has(chave) || semTurno?.(postoId, data, doDia)) continue
        const horario = horarioValido(doDia.horaEntrada) ? String(doDia.horaEntrada).trim().padStart(5, '0') : ''
        const turno: TurnoPrevisto = {
          postoId,
          data,
          funcionarioId,
          funcionarioNome: nome,
          horario,
          vinculo: 'clt',
          origem: 'lotacao',
        }
        porChave.set(chave, turno)
        if (dadas.has(data)) deFolga.add(turno)
      }
    }
  }
  const emOrdem = [...porChave].sort(([a], [b]) => (a < b ? -1 : 1)).map(([, turno]) => turno)
  /** Os de quem se afastou de um posto que, sem ele, já tem toda a gente que se vendeu. */
  const talvezAMais: TurnoPrevisto[] = []
  const turnos = [...agruparPor(emOrdem, ({ postoId, data }) => `${postoId} ${data}`)].flatMap(([chave, doDia]) => {
    const { postoId, data } = doDia[0]!
    const noPosto = { vendidos: vendidos?.(postoId, data) ?? 0, pedidas: pedidas?.(postoId, data) ?? [] }
    const equipe = equipes.get(chave) ?? []
    const ficam = semOsQueSobram(comAsFolgasPorCobrir(doDia, deFolga, noPosto), equipe, noPosto)
    const presentes = equipe.filter(({ deveTurnos, porPeriodo }) => deveTurnos && !porPeriodo)
    if (noPosto.vendidos && presentes.length >= noPosto.vendidos)
      talvezAMais.push(
        ...ficam.filter(turno => equipe.some(um => um.funcionarioId === turno.funcionarioId && um.porPeriodo)),
      )
    return ficam
  })
  const semHorario = turnos.filter(({ horario }) => !horario).length
  return {
    turnos,
    talvezAMais,
    semHorario,
    ignoradas,
    avisos: avisosDoPrevisto(semHorario, ignoradas),
    pessoasNoPosto: (postoId: string, dia: Dia) => equipes.get(`${postoId} ${dia}`)?.length ?? 0,
  }
}

function avisosDoPrevisto(semHorario: number, ignoradas: readonly LotacaoIgnorada[]): string[] {
  const semRegra = ignoradas.filter(({ motivo }) => motivo === 'jornada-nao-apuravel')
  const nomes =
    semRegra
      .slice(0, 3)
      .map(({ nome }) => nome)
      .join(', ') + (semRegra.length > 3 ? '…' : '')
  const avisos =
    semRegra.length > 1
      ? [`${semRegra.length} lotações com jornada que o sistema não sabe calcular ficaram fora do previsto — ${nomes}`]
      : semRegra.map(({ explicacao }) => explicacao)
  if (semHorario)
    avisos.push(
      `${semHorario} turno(s) previsto(s) sem hora de entrada na lotação — não há como casar com o ponto, e eles entram para conferência à mão.`,
    )
  return avisos
}
