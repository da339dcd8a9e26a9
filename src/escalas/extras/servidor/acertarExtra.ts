import { isDeepStrictEqual } from 'node:util'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { CamposDe } from '@nuvem/comum/colecoes'
import { CAMPO_ID, type Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { aindaNaoEntrou, dataDaSaida, SITUACAO_ATIVO } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import { ehDiaIso, type Periodo, somarDias } from '@/data/calendario/dias'
import { hoje, instanteDoDia, limitesDoPeriodo, paraISO, paraMs } from '@/data/calendario/fuso'
import { naData } from '@/data/passado/passado'
import { leitorDoAmbiente } from '@/data/servidor/leitorDoAmbiente'
import { emFatias } from '@/data/trabalho/emFatias'
import type { Ponto } from '@/ponto/tipos'
import { chaveDoDia } from '../../agenda/celulas'
import { entradaDoTurno } from '../../agenda/entradaDoTurno'
import type { FeriadosDoAmbiente } from '../../agenda/feriadosDosPostos'
import { ausenciasNoTurno, rotulosDeAusencia } from '../../agenda/rotulosDeAusencia'
import { lerAusencias } from '../../agenda/servidor/lerAusencias'
import { fimDoTurno, inicioDoTurno } from '../../agenda/turno'
import { idDoAjuste } from '../../batidas/tiposDeBatida'
import { postoDaBatida } from '../../batidas/turnosDeBatidas'
import { feriasNoDia } from '../../conferir/ausencias'
import { horarioDaJornada } from '../../conferir/periodosDeTrabalho'
import { escalaSemRegra } from '../../jornada/escala'
import { afastadaNoDia } from '../../jornada/escalaZerada'
import { horarioDoPosto } from '../../jornada/horarioDoPosto'
import { MINUTOS_DO_DIA } from '../../jornada/horas'
import { folgaNaData, jornadaNaData } from '../../jornada/jornadaPorData'
import { lotacaoValiaEm } from '../../jornada/lotacao'
import { lotadosNoDia } from '../../jornada/lotacoesVividas'
import type { Extra, Lotacao, Posto, Turno } from '../../tipos'
import { expedientesDosPostos } from '../../valendo/expedientes'
import { comOsFeriados } from '../../valendo/lotacoesValendo'
import { provasDePresenca, provasQueValem, type RegistrosDePresenca, type RondaComecada } from '../../valendo/presenca'
import { valeOTurno } from '../../valendo/turnosValendo'
import { SITUACOES_PENDENTES } from '../extra'
import { avisoDeJaPaga, extraDoTurno, lancadoComoDiaria, podeSerDiaria, valeUmaDiaria } from '../extraDoTurno'

/** O arquivo de um relógio importa-se no mês seguinte. */
export const DIAS_A_REVER = 62

type Presencas = RegistrosDePresenca & { batidas: readonly Ponto[]; rondas: readonly RondaComecada[] }
type Lugar = Pick<Turno, 'funcionarioId' | 'postoId' | 'data' | 'horario'>

/** Tudo o que pode provar que a pessoa veio a um turno deste dia. A batida de um da noite pode chegar de madrugada. */
async function lerPresencas({ funcionarioId, data }: Lugar, banco: Banco, raiz: string): Promise<Presencas> {
  if (!ehDiaIso(data)) return { batidas: [], rondas: [] }
  const entre = (de: string, ate: string): Filtro[] => [
    ['funcionarioId', '==', funcionarioId],
    ['data', '>=', de],
    ['data', '<=', ate],
  ]
  const [de, ate] = [-1, 2].map(dias => paraISO(instanteDoDia(data, dias * MINUTOS_DO_DIA))) as [string, string]
  const [batidas, rondas, ajuste] = await Promise.all([
    banco.buscar(`${raiz}/pontos`, { filtros: entre(de, ate) }),
    banco.buscar<RondaComecada>(`${raiz}/rondas_sem_trilha`, {
      filtros: entre(somarDias(data, -1), somarDias(data, 1)),
    }),
    banco.ler(`${raiz}/frequencia_ajustes/${idDoAjuste(funcionarioId, data)}`),
  ])
  return { batidas, rondas, ajustes: ajuste ? [ajuste] : [] }
}

/** A que não diz o posto pode ser de outro turno do mesmo dia. */
const soAsQueDizemOPosto = ({ batidas, rondas, ...resto }: Presencas): Presencas => ({
  ...resto,
  batidas: batidas.filter(postoDaBatida),
  rondas: rondas.filter(({ postoId }) => postoId),
})

/** As desta cobertura, bata a pessoa onde bater: só não o são as que disseram ao relógio outra. */
const ondeQuerQueBata = ({ batidas, ...resto }: Presencas, { postoId }: Lugar): Presencas => ({
  ...resto,
  batidas: batidas.map(batida => ({ ...batida, postoId })),
})

/** Se alguma coisa, nesse posto, diz que a pessoa lá esteve à hora deste turno. */
export async function esteveNoPosto(lugar: Lugar, banco: Banco, raiz: string): Promise<boolean> {
  const { postoId, data, horario } = lugar
  const { batidas, rondas } = soAsQueDizemOPosto(await lerPresencas(lugar, banco, raiz))
  return provasDePresenca({ postoId, data, horario }, { batidas, rondas }).length > 0
}

/** A batida que disse ao relógio esta cobertura não era dela: o DP desconsiderou-a. */
function foiDesmentida({ coberturaDoRelogio, postoId, data }: Turno, { batidas }: Presencas): boolean {
  if (!coberturaDoRelogio) return false
  const ditas = batidas.filter(({ cobertura }) => cobertura?.postoId === postoId && cobertura.dia === data)
  if (!ditas.length || !ditas.every(({ desconsiderada }) => desconsiderada)) return false
  // Corrigir a hora é desconsiderar uma batida e digitar outra, que por um instante ainda não diz o posto.
  const daqui = batidas.filter(batida => !batida.postoId || batida.postoId === postoId)
  return !ditas.some(dita => entradaDoTurno(paraMs(dita.data) ?? 0, daqui) !== null)
}

const turnosDoDia = ({ funcionarioId, data }: Turno, banco: Banco, raiz: string) =>
  banco.buscar(`${raiz}/turnos`, {
    filtros: [
      ['funcionarioId', '==', funcionarioId],
      ['data', '==', data],
    ],
  })

/** O que o DP diz de um dia inteiro não diz de que turno: só se sabe se a pessoa não tinha outro. */
async function eraOUnicoDoDia(turno: Turno, banco: Banco, raiz: string): Promise<boolean> {
  const doDia = await turnosDoDia(turno, banco, raiz)
  return doDia.filter(({ estado }) => estado !== 'recusado').length === 1
}

/** Se o que se sabe chega para lhe pagar a diária. */
async function veio(turno: Turno, presencas: Presencas, banco: Banco, raiz: string): Promise<boolean> {
  const provas = provasQueValem('diaria', provasDePresenca(turno, presencas))
  if (provas.some(({ prova }) => prova !== 'dp')) return true
  const bateuNoutro = entradaDoTurno(inicioDoTurno(turno) ?? 0, presencas.batidas) !== null
  return provas.length > 0 && !bateuNoutro && (await eraOUnicoDoDia(turno, banco, raiz))
}

/**
 * O que só as provas dizem de um turno que ninguém confirmou: que o freelancer lotado, publicado todos os dias, veio; ou que já lá
 * estava quando a central lhe lançou a falta. Quem só chega depois dela, e de chamado outro, fica como a central decidiu.
 */
async function veioAfinal(turno: Turno, pessoa: Funcionario | null, presencas: Presencas, banco: Banco, raiz: string) {
  const { estado, origem, data, respondidoPelaCentral, respondidoEm } = turno
  const semMarca = { ...turno, presencaManual: undefined }
  if (estado === 'recusado' && respondidoPelaCentral) {
    const jaLaEstava = (em: string) => (paraMs(em) ?? Number.POSITIVE_INFINITY) <= (paraMs(respondidoEm) ?? 0)
    const batidas = presencas.batidas.filter(batida => jaLaEstava(batida.data))
    const rondas = presencas.rondas.filter(({ iniciadaEm }) => jaLaEstava(iniciadaEm))
    return provasDePresenca(semMarca, { batidas, rondas }).length > 0
  }
  const semResposta = estado === 'publicado' && origem !== 'avulso' && ehFreelancer(pessoa && naData(pessoa, data))
  return semResposta && veio(semMarca, soAsQueDizemOPosto(presencas), banco, raiz)
}

const ausenciasDoDia = ({ funcionarioId, data }: Turno, banco: Banco, ambiente: string) =>
  lerAusencias(leitorDoAmbiente(banco, ambiente), { de: data, ate: data }, funcionarioId)

/** A falta a outro posto não diz que não veio a este. */
async function estaAusente(turno: Turno, banco: Banco, ambiente: string): Promise<boolean> {
  const { funcionarioId, postoId, data } = turno
  const { ferias, ...doDia } = await ausenciasDoDia(turno, banco, ambiente)
  const ocorrencias = ausenciasNoTurno(doDia.ocorrencias, turno)
  const semPosto = ocorrencias.some(um => um.status === 'Falta' && !um.postoId)
  const ondeSeNaoDiz = semPosto && (await eraOUnicoDoDia(turno, banco, `orgs/${ambiente}`)) ? postoId : ''
  const daqui = ocorrencias.filter(um => um.status !== 'Falta' || (um.postoId || ondeSeNaoDiz) === postoId)
  return rotulosDeAusencia(daqui, ferias).has(chaveDoDia(funcionarioId, data))
}

interface Cobertura {
  pessoa: Funcionario | null
  posto: Posto | null
  escalas: readonly Lotacao[]
  config: FeriadosDoAmbiente
}

/** Se alguma coisa mostra que a essas horas estava noutro posto: o que lá bateu ou rondou, ou o turno que lá fez. */
async function estavaNoutroPosto(
  turno: Turno,
  presencas: Presencas,
  vale: (turno: Turno) => boolean,
  banco: Banco,
  raiz: string,
): Promise<boolean> {
  const { postoId, data, horario } = turno
  const { batidas, rondas } = soAsQueDizemOPosto(presencas)
  const deFora = {
    batidas: batidas
      .filter(batida => postoDaBatida(batida) !== postoId)
      .map(batida => ({ ...batida, cobertura: undefined, postoId })),
    rondas: rondas.filter(ronda => ronda.postoId !== postoId).map(ronda => ({ ...ronda, postoId })),
  }
  if (provasDePresenca({ postoId, data, horario }, deFora).length) return true
  const outros = (await turnosDoDia(turno, banco, raiz)).filter(outro => outro.postoId !== postoId)
  return outros.some(outro => valeUmaDiaria(outro) && vale(outro) && seCruzam(outro, turno) !== false)
}

async function porQueNaoViria(
  turno: Turno,
  cobertura: Cobertura,
  presencas: Presencas,
  banco: Banco,
  ambiente: string,
) {
  const { pessoa, posto, escalas, config } = cobertura
  const saida = pessoa && dataDaSaida(pessoa)
  if (saida && saida < turno.data) return 'saiu'
  // O freelancer que se escalou por nome já trabalha: a admissão na ficha é a do emprego que vai ter.
  const cobrePorDiaria = turno.origem === 'avulso' && ehFreelancer(pessoa && naData(pessoa, turno.data))
  if (pessoa && !cobrePorDiaria && aindaNaoEntrou(pessoa, turno.data)) return 'antes-de-entrar'
  const expedientes = expedientesDosPostos({ postos: posto ? [posto] : [], config })
  // A quem saiu sem se saber quando, paga-se o que fez.
  const noQuadro = { status: SITUACAO_ATIVO, contratacaoCancelada: false, admissao: '' } as const
  const pessoas: Funcionario[] = pessoa ? [{ ...pessoa, ...noQuadro }] : []
  const vale = valeOTurno({ lotacoes: escalas, pessoas, expedientes })
  const foraDoPosto = !vale(turno)
  const { porque } = expedientes.noDia(turno.postoId, turno.data)
  if (foraDoPosto && porque) return porque
  if (foraDoPosto && (await estavaNoutroPosto(turno, presencas, vale, banco, `orgs/${ambiente}`))) return 'noutro-posto'
  if (afastadaNoDia(escalas, turno.data)) return 'zerada'
  if (await estaAusente(turno, banco, ambiente)) return 'ausente'
  return foraDoPosto ? 'fora-do-posto' : null
}

/** Nulo quando não se sabe a que horas é um deles. */
function seCruzam(a: Pick<Turno, 'data' | 'horario'>, b: Pick<Turno, 'data' | 'horario'>): boolean | null {
  const [deA, deB] = [inicioDoTurno(a), inicioDoTurno(b)]
  return deA === null || deB === null ? null : deA < fimDoTurno(b) && deB < fimDoTurno(a)
}

/** Quem cobria um posto e lá ficou, contratado ou transferido: os dias já marcados como diária são agora os do seu salário. */
function ficouComOLugar(turno: Turno, { pessoa, posto, escalas, config }: Cobertura): boolean {
  const { postoId, data, horario, origem, vinculo } = turno
  if (origem !== 'avulso' || !pessoa || ehFreelancer(naData(pessoa, data)) || aindaNaoEntrou(pessoa, data)) return false
  const expedientes = expedientesDosPostos({ postos: posto ? [posto] : [], config })
  const eraFreelancer = vinculo === 'freelancer'
  const { cargo } = naData(pessoa, data)
  const postos = posto ? [naData(posto, data)] : []
  // Da freelancer contratada, a folha conta neste posto também os dias de antes de se cadastrar a lotação.
  return lotadosNoDia(escalas, postoId, data)
    .filter(lotacao => eraFreelancer || lotacaoValiaEm(lotacao, data))
    .map(lotacao => comOsFeriados(lotacao, { de: data, ate: data }, expedientes))
    .some(lotacao => {
      const doDia = jornadaNaData(lotacao, data)
      // Sem se saber em que dias folga, pode ser numa folga que cobre.
      if (escalaSemRegra(doDia) || folgaNaData(lotacao, data)) return false
      const { texto } = horarioDoPosto({ lotacao: doDia, cargo, postos, contratos: [] })
      // Nem a que horas: uma empregada também fica no posto depois do seu turno.
      return seCruzam({ data, horario }, { data, horario: texto || horarioDaJornada(doDia) }) ?? eraFreelancer
    })
}

/** A quem se chama nas férias, a folha não paga esse dia de trabalho: a diária é o que se combinou por ele. */
const ehDoSeuEmprego = async (turno: Turno, cobertura: Cobertura, banco: Banco, ambiente: string) =>
  ficouComOLugar(turno, cobertura) && !feriasNoDia((await ausenciasDoDia(turno, banco, ambiente)).ferias, turno.data)

/** O turno de quem saiu, ou adoeceu, fica na escala: quem não o tira não faz a empresa pagá-lo. Quem veio, recebe. */
async function porQueNaoVeio(turno: Turno, cobertura: Cobertura, presencas: Presencas, banco: Banco, ambiente: string) {
  const desmentida = foiDesmentida(turno, presencas)
  // Só a batida a pôs na escala: a que ela tenha dado no seu posto não é desta cobertura.
  if (desmentida && !turno.publicadoEm && !turno.presencaManual) return 'desmentida'
  const motivo = await porQueNaoViria(turno, cobertura, presencas, banco, ambiente)
  if (!motivo || (turno.coberturaDoRelogio && !desmentida)) return null
  const dizemOPosto = motivo === 'noutro-posto' || motivo === 'fora-do-posto'
  const dela = dizemOPosto ? soAsQueDizemOPosto(presencas) : ondeQuerQueBata(presencas, turno)
  return (await veio(turno, dela, banco, `orgs/${ambiente}`)) ? null : motivo
}

/** Parte do turno como está, e não da mudança: repetido ou atrasado, chega ao mesmo extra. */
export const acertarExtra = (banco: Banco, ambiente: string, id: string, em: Date): Promise<void> =>
  banco.transacao(async t => {
    const raiz = `orgs/${ambiente}`
    const caminho = `${caminhoDaColecao(ambiente, 'extras')}/${id}`
    const [lido, extra] = await Promise.all([t.ler(`${raiz}/turnos/${id}`), t.ler<Extra>(caminho)])
    const { funcionarioId, postoId } = lido ?? extra ?? {}
    if (!funcionarioId || !postoId) return
    const [pessoa, posto, escalas, config, tabela, presencas] = await Promise.all([
      banco.ler(`${raiz}/funcionarios/${funcionarioId}`),
      banco.ler(`${raiz}/postos/${postoId}`),
      banco.buscar<Lotacao>(`${raiz}/escalas`, { filtros: [['funcionarioId', '==', funcionarioId]] }),
      banco.ler<FeriadosDoAmbiente & object>(`${raiz}/config/dp`),
      t.buscar(`${raiz}/extras_tabela`),
      lido ? lerPresencas(lido, banco, raiz) : { batidas: [], rondas: [] },
    ])
    const afinal = !!lido && (await veioAfinal(lido, pessoa, presencas, banco, raiz))
    // A presença que a central marcou, ou outra prova, dispensa a conferência.
    const confirmadoTarde = !!lido?.confirmadoTarde && !(await veio(lido, soAsQueDizemOPosto(presencas), banco, raiz))
    const turno = lido && { ...lido, veioAfinal: afinal, confirmadoTarde }
    if (afinal !== !!lido?.veioAfinal) t.atualizar(`${raiz}/turnos/${id}`, { veioAfinal: afinal })
    const cobertura = { pessoa, posto, escalas, config }
    const porque =
      turno &&
      ((await ehDoSeuEmprego(turno, cobertura, banco, ambiente))
        ? 'do-seu-emprego'
        : await porQueNaoVeio(turno, cobertura, presencas, banco, ambiente))
    const foraDoPosto = porque === 'fora-do-posto'
    const ausencia = foraDoPosto ? null : porque
    const mudanca = extraDoTurno({ turno, extra, pessoa, posto, escalas, tabela, ausencia, foraDoPosto })
    if (mudanca?.status && SITUACOES_PENDENTES.includes(mudanca.status)) {
      const filtros: Filtro[] = [
        ['funcionarioId', '==', funcionarioId],
        ['data', '==', turno!.data],
      ]
      const aviso = avisoDeJaPaga(await t.buscar(`${raiz}/extras`, { filtros }))
      if (aviso || extra?.alertaDepoisDoEnvio) mudanca.alertaDepoisDoEnvio = aviso
    }
    if (!mudanca || isDeepStrictEqual({ ...extra, ...mudanca }, { ...extra })) return
    if (extra) t.atualizar(caminho, { ...mudanca, atualizadoEm: em } satisfies CamposDe<'extras'>)
    else t.criar(caminho, { ...mudanca, criadoEm: em, atualizadoEm: em } satisfies CamposDe<'extras'>)
  })

/** Os de uma pessoa ou de um posto, nestes dias. */
export async function acertarExtrasDe(
  banco: Banco,
  ambiente: string,
  quem: Partial<Pick<Extra, 'funcionarioId' | 'postoId'>>,
  { de, ate, semExtra = lancadoComoDiaria }: Periodo & { semExtra?: typeof lancadoComoDiaria },
  em: Date,
): Promise<void> {
  const filtros: Filtro[] = [
    ...Object.entries(quem).map(([campo, id]): Filtro => [campo, '==', id]),
    ['data', '>=', de],
    ['data', '<=', ate],
  ]
  // Das coberturas marcadas a quem já tinha uma ausência, as mais antigas não têm extra: só o turno as diz. As de um empregado, que
  // também não o têm, já as pagou a folha.
  const [extras, turnos] = await Promise.all([
    banco.buscar<Extra>(caminhoDaColecao(ambiente, 'extras'), { filtros }),
    banco.buscar<Turno>(caminhoDaColecao(ambiente, 'turnos'), { filtros }),
  ])
  for (const id of new Set([...extras, ...turnos.filter(semExtra)].map(({ id }) => id)))
    await acertarExtra(banco, ambiente, id, em)
}

/**
 * Os dias de um freelancer lotado a que ele não respondeu, ou em que a central lhe lançou a falta, e em que bateu o ponto ou fez uma
 * ronda: nada disso muda o turno, nem abre a diária.
 */
export async function acertarDiasSemResposta(
  banco: Banco,
  ambiente: string,
  { de, ate }: Periodo,
  em: Date,
  pessoas?: readonly string[],
) {
  const raiz = `orgs/${ambiente}`
  const quadro = await banco.buscar(`${raiz}/funcionarios_quadro`, {
    filtros: pessoas ? [[CAMPO_ID, 'in', [...pessoas]]] : [],
  })
  const entre = (ids: Iterable<string>, desde: string, fim: string): Filtro[] => [
    ['funcionarioId', 'in', [...ids]],
    ['data', '>=', desde],
    ['data', '<=', fim],
  ]
  // Quem entretanto foi contratado também tem dias de antes.
  const freelancers = quadro.filter(ficha => [ficha, naData(ficha, de)].some(ehFreelancer)).map(({ id }) => id)
  const limites = limitesDoPeriodo({ de, ate })
  const [batidas, rondas] = await Promise.all([
    banco.buscar(`${raiz}/pontos`, { filtros: entre(freelancers, limites.de, limites.ate) }),
    banco.buscar<RondaComecada>(`${raiz}/rondas_sem_trilha`, { filtros: entre(freelancers, de, ate) }),
  ])
  const vieram = new Set([...batidas, ...rondas].map(({ funcionarioId }) => funcionarioId))
  const turnos = await banco.buscar(`${raiz}/turnos`, { filtros: entre(vieram, de, ate) })
  const semResposta = ({ estado, respondidoPelaCentral }: Turno) => estado === 'publicado' || !!respondidoPelaCentral
  for (const turno of turnos)
    if (semResposta(turno) && !podeSerDiaria(turno)) await acertarExtra(banco, ambiente, turno.id, em)
}

/** Os que já estavam a pagar a quem saiu, ou tem a escala zerada, antes de isso os cancelar. */
export async function acertarExtrasDeQuemNaoVem(banco: Banco, sinal?: AbortSignal): Promise<void> {
  for (const { id: ambiente } of await banco.buscar('orgs')) {
    const porVir = await banco.buscar<Extra>(caminhoDaColecao(ambiente, 'extras'), {
      filtros: [
        ['status', 'in', [...SITUACOES_PENDENTES]],
        ['data', '>=', hoje()],
      ],
    })
    await emFatias(porVir, ({ id }) => acertarExtra(banco, ambiente, id, new Date()), { sinal, semPressa: true })
  }
}
