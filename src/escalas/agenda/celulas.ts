import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { compararTexto, emLista, primeiroNome } from '@/data/texto/basico'
import { remanejoTiraDe } from '../conferir/periodosDeTrabalho'
import { folgaNoFeriado } from '../jornada/escala'
import { escalaDePlantao } from '../jornada/familiaDaEscala'
import { folgaNaData, jornadaNaData } from '../jornada/jornadaPorData'
import { entradaNoTurno } from '../jornada/turnosDe12Horas'
import type { EstadoDoTurno, Lotacao, LotacaoValendo, Posto, Turno, VinculoDoTurno } from '../tipos'
import { noLugarDe, tomamOTurno } from './cobrir/coberturasMarcadas'
import {
  type CargosDiferentes,
  cargosDiferentes,
  casarComAsLinhas,
  comQuemDobra,
  contaNoPosto,
  type LinhaDeCobertura,
  linhasComReforcos,
  linhasDoDia,
  linhasDosPlantoes,
  SEM_CARGO,
  temOsDiasDeQuemEDela,
} from './efetivo'
import { fimDoTurno, horasDoTurno, inicioDoTurno, type PresencaDoTurno, presencaDoTurno } from './turno'

export interface FeriadoNoPosto {
  nome: string
  fecha: boolean
}

export interface PessoaNaCelula {
  funcionarioId: string
  nome: string
  funcao: string
  horario: string
  horaEntrada: string
  afastadaPor: string | null
  impedidaPor: string | null
  vinculo: VinculoDoTurno
  jornada: string
  avulso?: boolean
  /** O posto em que trabalha neste dia. */
  remanejadaPara?: string
  dispensadaNoFeriado?: boolean
  estado: EstadoDoTurno
  semAcessoAoApp?: boolean
  respondidoPelaCentral?: boolean
  presenca: PresencaDoTurno | null
  /** Já se sabe que veio, e a diária já se abriu. */
  veioAfinal?: boolean
  /** Quem está no lugar dela, o turno inteiro. */
  cobertaPor?: string
  /** Em vez de quem se chamou. */
  noLugarDe?: string
}

export interface CelulaDoDia {
  postoId: string
  data: Dia
  feriado?: FeriadoNoPosto
  folgamNoFeriado?: number
  pessoas: PessoaNaCelula[]
  outrasFuncoes: PessoaNaCelula[]
  cobertura: LinhaDeCobertura[]
  totalPrevisto: number
  totalReal: number
  vagos: number
  conferirCargos?: CargosDiferentes
  semExpediente?: boolean
  /** Só no posto de que nenhum contrato fala: quem viria neste dia, se não lhe tivessem zerado a escala, ou dado folga. */
  dispensadas?: PessoaNaCelula[]
}

type PorId = (id: string) => string | null | undefined

export interface DadosDoPosto {
  posto: Pick<Posto, 'id' | 'previstos'>
  /** Quem está lotado neste posto nestes dias. */
  lotacao: readonly Lotacao[]
  cargoDe: PorId
  nomeDe: PorId
  afastamentos: ReadonlyMap<string, string>
  dias: readonly { data: Dia }[]
  /** O posto estava desativado nestes dias. */
  fechado?: boolean
  /** O primeiro dia do contrato: antes dele, ninguém faz falta. */
  inicioDoContrato?: Dia
  /** Nenhum contrato diz quanta gente ele pede: sem `previstos`, di-lo a escala de quem lá trabalha. */
  semContrato?: boolean
  vinculoDe?: (funcionarioId: string, data: Dia) => string | null | undefined
  impedidos?: ReadonlyMap<string, string>
  feriadoDoDia?: (data: Dia) => FeriadoNoPosto | null | undefined
  /** Tem lotação, mas já saiu da empresa ou ainda não começou: o lugar fica aberto. */
  naoSeEspera?: (funcionarioId: string, data: Dia) => boolean
}

/** A chave do que é de uma pessoa, ou de um posto, num dia. */
export const chaveDoDia = (id: string, dia: Dia): string => `${id}|${dia}`

export const linkDoDiaNoPosto = (postoId: string, dia: Dia): string =>
  `/app/agenda-escala?dia=${encodeURIComponent(chaveDoDia(postoId, dia))}`

export const trabalhaNoDia = (lotacao: LotacaoValendo, dia: Dia): boolean => !folgaNaData(lotacao, dia)

/** A escala, só por si, dava-lhe o dia, ou ela tinha-o tomado a um colega. */
const foiDispensada = (lotada: LotacaoValendo, dia: Dia): boolean =>
  !folgaNaData(lotada, dia, false) || !folgaNaData({ ...lotada, diasAjustados: undefined }, dia, false)

/** O lugar dela precisa de cobertura. */
export const deixaAVaga = ({ afastadaPor, impedidaPor, estado }: PessoaNaCelula): boolean =>
  !!afastadaPor || !!impedidaPor || estado === 'recusado'

const porFuncaoENome = (a: { funcao: string; nome: string }, b: { funcao: string; nome: string }) =>
  compararTexto(a.funcao, b.funcao) || compararTexto(a.nome, b.nome)

const somar = (linhas: readonly LinhaDeCobertura[], campo: 'previsto' | 'real' | 'vago') =>
  linhas.reduce((total, linha) => total + linha[campo], 0)

function cobreODiaInteiro({ avulso, horario }: PessoaNaCelula): boolean {
  const { entrada, saida } = horasDoTurno(horario)
  return !!avulso && !!entrada && entrada === saida
}

function contar(linhas: readonly LinhaDeCobertura[], pessoas: readonly PessoaNaCelula[], semContarVagas: boolean) {
  const presentes = pessoas.filter(pessoa => !deixaAVaga(pessoa))
  const casadas = comQuemDobra(casarComAsLinhas(linhas, presentes), presentes.filter(cobreODiaInteiro))
  const cobertura = semContarVagas ? casadas.map(linha => ({ ...linha, vago: 0 })) : casadas
  return {
    cobertura,
    totalPrevisto: somar(cobertura, 'previsto'),
    totalReal: somar(cobertura, 'real'),
    vagos: somar(cobertura, 'vago'),
  }
}

/** Pelo menos metade dele: quem vem de dia, ou por umas horas, não tapa a noite. Sem se saberem as horas, conta que sim. */
function estaNoTurno({ horario }: PessoaNaCelula, { horaInicio, horaFim }: LinhaDeCobertura, data: Dia): boolean {
  const [dela, doPosto] = [horario, `${horaInicio}–${horaFim}`].map(horas => ({ data, horario: horas }))
  const [chega, comeca] = [inicioDoTurno(dela!), inicioDoTurno(doPosto!)]
  if (chega === null || comeca === null) return true
  const acaba = fimDoTurno(doPosto!)
  return 2 * (Math.min(fimDoTurno(dela!), acaba) - Math.max(chega, comeca)) >= acaba - comeca
}

/** O mesmo, no posto de que nenhum contrato fala: só os plantões não podem ficar sem ninguém. */
function contarPlantoes(data: Dia, pessoas: readonly PessoaNaCelula[], dispensadas: readonly PessoaNaCelula[]) {
  const fazPlantao = ({ jornada }: PessoaNaCelula) => escalaDePlantao(jornada)
  const daEscala = pessoas.filter(fazPlantao)
  const linhas = linhasDosPlantoes(
    daEscala.filter(pessoa => !deixaAVaga(pessoa)),
    [...daEscala.filter(deixaAVaga), ...dispensadas.filter(fazPlantao)],
  )
  if (!linhas.length) return contar(linhas, pessoas, false)
  const vazios = linhas.filter(({ previsto }) => previsto)
  // Quem se chama, ou lá está por diária, preenche o lugar, tenha o cargo que tiver: nenhum contrato diz qual.
  const porDiaria = ({ avulso, jornada }: PessoaNaCelula) => avulso || ehFreelancer({ tipoJornada: jornada })
  const deOutroServico = [...pessoas, ...dispensadas].filter(pessoa => !porDiaria(pessoa) && !fazPlantao(pessoa))
  const preenche = (pessoa: PessoaNaCelula) =>
    porDiaria(pessoa) &&
    !deOutroServico.some(({ funcionarioId }) => funcionarioId === pessoa.noLugarDe) &&
    vazios.some(linha => estaNoTurno(pessoa, linha, data))
  const chamadas = pessoas.filter(preenche)
  const outras = pessoas.filter(pessoa => !daEscala.includes(pessoa) && !chamadas.includes(pessoa))
  const nosPlantoes = contar(
    linhas,
    [...daEscala, ...chamadas.map(pessoa => ({ ...pessoa, funcao: SEM_CARGO }))],
    false,
  )
  const nosOutros = contar([], outras, false)
  return {
    ...nosPlantoes,
    cobertura: [...nosPlantoes.cobertura, ...nosOutros.cobertura],
    totalReal: nosPlantoes.totalReal + nosOutros.totalReal,
  }
}

function celulaFechada(postoId: string, data: Dia, feriado: FeriadoNoPosto, pessoas: PessoaNaCelula[]): CelulaDoDia {
  const dispensa = `Dispensa — feriado (${feriado.nome}), posto fechado`
  return {
    postoId,
    data,
    feriado,
    outrasFuncoes: [],
    cobertura: [],
    totalPrevisto: 0,
    totalReal: 0,
    vagos: 0,
    pessoas: pessoas.map(pessoa => ({
      ...pessoa,
      dispensadaNoFeriado: true,
      afastadaPor: pessoa.afastadaPor ?? dispensa,
    })),
  }
}

const equipeDoPosto = ({ lotacao, nomeDe, cargoDe }: DadosDoPosto) =>
  lotacao
    .map(lotada => ({
      lotada,
      nome: nomeDe(lotada.funcionarioId) || lotada.funcionarioNome || 'Colaborador',
      funcao: cargoDe(lotada.funcionarioId)?.trim() || SEM_CARGO,
    }))
    .sort(porFuncaoENome)

function esperadosNoDia(
  equipe: ReturnType<typeof equipeDoPosto>,
  data: Dia,
  feriadoAberto: boolean,
  dados: DadosDoPosto,
) {
  const esperados = new Map<string, PessoaNaCelula>()
  const dispensadas: PessoaNaCelula[] = []
  const folgam = new Set<string>()
  for (const { lotada, nome, funcao } of equipe) {
    const { funcionarioId } = lotada
    if (esperados.has(funcionarioId) || dados.naoSeEspera?.(funcionarioId, data)) continue
    const trabalha = trabalhaNoDia(lotada, data)
    if (!trabalha && (!dados.semContrato || !foiDispensada(lotada, data))) continue
    const jornada = jornadaNaData(lotada, data)
    const { tipoJornada = '', horaEntrada, horaSaida } = jornada
    if (feriadoAberto && folgaNoFeriado(tipoJornada)) {
      if (trabalha) folgam.add(funcionarioId)
      continue
    }
    const pessoa: PessoaNaCelula = {
      funcionarioId,
      nome,
      funcao,
      horario: horaEntrada && horaSaida ? `${horaEntrada}–${horaSaida}` : '',
      horaEntrada: entradaNoTurno(jornada),
      afastadaPor: dados.afastamentos.get(chaveDoDia(funcionarioId, data)) ?? null,
      impedidaPor: dados.impedidos?.get(funcionarioId) ?? null,
      vinculo: dados.vinculoDe?.(funcionarioId, data) === 'freelancer' ? 'freelancer' : 'clt',
      jornada: tipoJornada,
      estado: 'nao-publicado',
      presenca: null,
    }
    if (trabalha) esperados.set(funcionarioId, pessoa)
    else dispensadas.push(pessoa)
  }
  return {
    esperados: [...esperados.values()],
    dispensadas,
    folgamNoFeriado: [...folgam].filter(id => !esperados.has(id)).length,
  }
}

/** Quem a escala manda ao posto em cada dia, e quantos lugares ficam abertos; ainda sem os turnos publicados. */
export function celulasDoPosto(dados: DadosDoPosto): CelulaDoDia[] {
  const { posto, fechado, inicioDoContrato = '' } = dados
  const postoId = posto.id
  const previstos = (!fechado && posto.previstos) || []
  const equipe = equipeDoPosto(dados)
  const cargos = equipe.map(({ funcao }) => funcao)
  const diferentes = cargosDiferentes(previstos, cargos)
  const deFora = new Set(previstos.length && !diferentes ? cargos.filter(c => !contaNoPosto(previstos, c)) : [])
  const semContrato = !!dados.semContrato && !posto.previstos?.length
  // Nas outras linhas não importa de quem são os lugares, e milhares de pessoas custariam a cada dia.
  const donos = previstos.some(temOsDiasDeQuemEDela) ? equipe : []

  return dados.dias.map(({ data }) => {
    const feriado = dados.feriadoDoDia?.(data)
    const { esperados, dispensadas, folgamNoFeriado } = esperadosNoDia(equipe, data, feriado?.fecha === false, dados)
    if (feriado?.fecha) return celulaFechada(postoId, data, feriado, esperados)

    const pessoas = esperados.filter(({ funcao }) => !deFora.has(funcao))
    const linhas = linhasDoDia(previstos, data, {
      inicio: inicioDoContrato,
      feriado: !!feriado,
      equipe: donos.filter(({ lotada }) => !dados.naoSeEspera?.(lotada.funcionarioId, data)),
    })
    const pelosPlantoes = semContrato && data >= inicioDoContrato
    const { cobertura, totalPrevisto, totalReal, vagos } = pelosPlantoes
      ? contarPlantoes(data, pessoas, dispensadas)
      : contar(linhas, pessoas, !!diferentes)
    return {
      postoId,
      data,
      pessoas,
      outrasFuncoes: esperados.filter(({ funcao }) => deFora.has(funcao)),
      cobertura: previstos.length ? cobertura.filter(({ indice }) => indice !== null) : cobertura,
      totalPrevisto,
      totalReal,
      vagos,
      ...(diferentes && totalPrevisto > 0 && { conferirCargos: diferentes }),
      ...((fechado || previstos.length > 0) && !totalPrevisto && { semExpediente: true }),
      ...(feriado && { feriado, folgamNoFeriado }),
      ...(pelosPlantoes && { dispensadas }),
    }
  })
}

export interface AoMesclar extends Pick<DadosDoPosto, 'impedidos'> {
  /** Por que a pessoa não vem a este turno. */
  porQueFalta?: (turno: Turno) => string | undefined
  nomeDoPosto?: PorId
  /** O de quem entretanto saiu da empresa já não vale. */
  vale?: (turno: Turno) => boolean
}

const FORA_DA_EMPRESA = 'Não está na empresa neste dia'

const pessoaAvulsa = (turno: Turno, { impedidos, porQueFalta, vale }: AoMesclar): PessoaNaCelula => ({
  funcionarioId: turno.funcionarioId,
  nome: turno.funcionarioNome || 'Colaborador',
  funcao: turno.funcao || SEM_CARGO,
  horario: turno.horario ?? '',
  horaEntrada: horasDoTurno(turno.horario).entrada,
  // Quem adoeceu depois de escalado deixa a vaga que vinha cobrir.
  afastadaPor: porQueFalta?.(turno) ?? (vale?.(turno) === false ? FORA_DA_EMPRESA : null),
  impedidaPor: impedidos?.get(turno.funcionarioId) ?? null,
  vinculo: turno.vinculo === 'freelancer' ? 'freelancer' : 'clt',
  jornada: '',
  avulso: true,
  estado: 'nao-publicado',
  presenca: null,
  ...(turno.cobre?.funcionarioId && { noLugarDe: turno.cobre.funcionarioId }),
})

/** O alarme que tocou antes de se saber da ausência já não diz nada de quem não se esperava. */
const presencaDe = ({ afastadaPor }: PessoaNaCelula, turno: Turno): PessoaNaCelula['presenca'] =>
  afastadaPor && !turno.presencaManual ? null : presencaDoTurno(turno)

const comOTurno = (pessoa: PessoaNaCelula, turno: Turno | undefined): PessoaNaCelula =>
  turno
    ? {
        ...pessoa,
        estado: turno.estado ?? 'nao-publicado',
        presenca: presencaDe(pessoa, turno),
        ...(turno.semAcessoAoApp && { semAcessoAoApp: true }),
        ...(turno.respondidoPelaCentral && { respondidoPelaCentral: true }),
        ...(turno.veioAfinal && { veioAfinal: true }),
      }
    : pessoa

/** Diz, de cada pessoa, quem está no lugar dela: quem se chamou e também não vem não está. */
function comQuemCobre(doDia: readonly Turno[], pessoas: readonly PessoaNaCelula[]) {
  const cobrem = doDia.filter(({ cobre }) => cobre?.funcionarioId)
  if (!cobrem.length) return (pessoa: PessoaNaCelula) => pessoa
  const nomes = new Map(pessoas.flatMap(p => (deixaAVaga(p) ? [] : [[p.funcionarioId, primeiroNome(p.nome)]])))
  return (pessoa: PessoaNaCelula): PessoaNaCelula => {
    const noLugar = noLugarDe(pessoa.funcionarioId, cobrem, ({ funcionarioId }) => nomes.has(funcionarioId))
    return tomamOTurno(noLugar, { data: doDia[0]?.data ?? '', horario: pessoa.horario })
      ? { ...pessoa, cobertaPor: emLista(noLugar.map(({ funcionarioId }) => nomes.get(funcionarioId)!)) }
      : pessoa
  }
}

/** Quem faltou no destino é de lá que falta: de volta à origem, seria publicada nos dois. */
export const levaParaOutroPosto = ({ remanejoId, estado, faltaId }: Turno): boolean =>
  !!remanejoId && (estado !== 'recusado' || !!faltaId)

/** `turnos` traz também os de remanejo em outros postos: é por eles que se sabe quem saiu daqui. */
export function mesclarTurnosPublicados(
  celulas: CelulaDoDia[],
  turnos: readonly Turno[],
  deQuemVem: AoMesclar,
): CelulaDoDia[] {
  if (!turnos.length) return celulas
  const porCelula = agruparPor(turnos, ({ postoId, data }) => chaveDoDia(postoId, data))
  const destinos = new Map(turnos.filter(levaParaOutroPosto).map(t => [chaveDoDia(t.funcionarioId, t.data), t]))

  const comORemanejo = (pessoa: PessoaNaCelula, { postoId, data }: CelulaDoDia): PessoaNaCelula => {
    const la = destinos.size ? destinos.get(chaveDoDia(pessoa.funcionarioId, data)) : undefined
    if (!la || la.postoId === postoId || !remanejoTiraDe(la, postoId, pessoa.horario)) return pessoa
    const destino = la.postoId
    const afastadaPor = pessoa.afastadaPor ?? `Em remanejo para ${deQuemVem.nomeDoPosto?.(destino) || 'outro posto'}`
    return { ...pessoa, remanejadaPara: destino, afastadaPor }
  }

  return celulas.map(celula => {
    const daCelula = porCelula.get(chaveDoDia(celula.postoId, celula.data)) ?? []
    const turnoDe = new Map(daCelula.map(turno => [turno.funcionarioId, turno]))
    // Quem se chamou para um feriado em que o posto fecha já não está dispensado dele.
    const foiChamada = ({ dispensadaNoFeriado, funcionarioId }: PessoaNaCelula) =>
      dispensadaNoFeriado && turnoDe.get(funcionarioId)?.origem === 'avulso'
    const lotadas = celula.pessoas.filter(pessoa => !foiChamada(pessoa)).map(pessoa => comORemanejo(pessoa, celula))
    const outrasFuncoes = celula.outrasFuncoes.map(pessoa => comORemanejo(pessoa, celula))
    const mudou = [...lotadas, ...outrasFuncoes].some(({ remanejadaPara }) => remanejadaPara)
    if (!daCelula.length && !mudou) return celula

    const jaEstao = new Set(lotadas.map(({ funcionarioId }) => funcionarioId))
    const avulsos = daCelula.filter(({ origem, funcionarioId }) => origem === 'avulso' && !jaEstao.has(funcionarioId))
    const avulsas = avulsos.map(turno => pessoaAvulsa(turno, deQuemVem))
    const reforcos = avulsas.filter((_, i) => avulsos[i]!.cobre?.reforco)
    const pessoas = [...lotadas, ...avulsas].map(pessoa => comOTurno(pessoa, turnoDe.get(pessoa.funcionarioId)))
    if (avulsas.length) pessoas.sort(porFuncaoENome)
    const doContrato = celula.cobertura.filter(({ indice }) => indice !== null).sort((a, b) => a.indice! - b.indice!)
    const linhas = linhasComReforcos(doContrato, reforcos)
    const comQuemACobre = comQuemCobre(daCelula, pessoas)
    return {
      ...celula,
      pessoas: pessoas.map(comQuemACobre),
      outrasFuncoes: outrasFuncoes.map(comQuemACobre),
      ...(celula.dispensadas
        ? contarPlantoes(celula.data, pessoas, celula.dispensadas)
        : contar(linhas, pessoas, !!celula.conferirCargos)),
    }
  })
}
