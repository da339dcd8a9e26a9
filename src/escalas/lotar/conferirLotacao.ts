import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { paraMs } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { lembrando } from '@/data/texto/lembrando'
import { diasSeguidos } from '../agenda/quadro'
import { diasTrocadosAgora } from '../conferir/diasDeVolta'
import type { ContextoDaMudanca } from '../conferir/liberacoes'
import type { TurnoConferido } from '../conferir/periodosDeTrabalho'
import { type PessoaNaRegua, reguaDaLei } from '../conferir/reguaDaLei'
import { diasDaConta, semanaAntesEDepois } from '../conferir/semana'
import { juntarConferencias, montarVeredicto, type VeredictoDaLei, veredictoVazio } from '../conferir/veredicto'
import { veredictoDaSemana } from '../conferir/veredictoDaSemana'
import {
  folgasDaLotacao,
  folgasDeclaradas,
  horarioValido,
  intervaloDeclarado,
  tipoDeDistribuicao,
} from '../jornada/escala'
import { avisoDosRepousos, MENSAGEM_FOLGA_NOS_SETE_DIAS, repousosDaEscala } from '../jornada/escalaLei'
import { familiaDaEscala, numeroDoDia } from '../jornada/familiaDaEscala'
import { mudaAJornada } from '../jornada/jornadaPorData'
import { lotacaoEmVigor } from '../jornada/lotacao'
import { passaAOutroPosto } from '../jornada/lotacoesVividas'
import { cabemNumaSemana } from '../jornada/semanaEmVariosPostos'
import { descricaoDoPadrao } from '../jornada/textosDaEscala'
import { faltaEscolherOTurno } from '../jornada/turnosDe12Horas'
import type { Jornada, Lotacao } from '../tipos'
import { lotacoesValendo } from '../valendo/lotacoesValendo'
import type { Cadastros } from './cadastros'

export type PessoaConferida = PessoaNaRegua &
  Partial<Pick<Funcionario, 'nome' | 'vinculo' | 'admissao' | 'empresaId' | 'empresasAnteriores'>>

/** Devolve o veredicto que sobra depois das liberações de emergência daquele lugar. */
export type Liberar = (veredicto: VeredictoDaLei, contexto: ContextoDaMudanca) => VeredictoDaLei

/** A jornada como se guarda: o dia-base só num ciclo, e as folgas só onde querem dizer algo. */
export const jornadaParaGravar = (jornada: Jornada): Required<Jornada> => ({
  tipoJornada: jornada.tipoJornada ?? '',
  horaEntrada: jornada.horaEntrada ?? '',
  horaSaida: jornada.horaSaida ?? '',
  intervaloMin: intervaloDeclarado(jornada.intervaloMin),
  diaBase: tipoDeDistribuicao(jornada.tipoJornada) === 'plantao' ? (jornada.diaBase ?? '') : '',
  diasFolga: folgasDaLotacao(jornada.tipoJornada, jornada.diasFolga),
})

export const jornadaMudou = (antes: Jornada, depois: Jornada): boolean =>
  mudaAJornada(jornadaParaGravar(antes), jornadaParaGravar(depois))

export const folgaNosSeteDias = (diasFolga: unknown): boolean => folgasDeclaradas(diasFolga).length === 7

export function faltaNoHorario(jornada: Jornada, antes?: Jornada): string | null {
  const { horaEntrada, horaSaida } = jornada
  const completo = horarioValido(horaEntrada) && horarioValido(horaSaida)
  return completo || (!horaEntrada && !horaSaida)
    ? faltaEscolherOTurno(jornada, antes)
    : 'Preencha a entrada e a saída (hh:mm), ou deixe as duas em branco.'
}

/** O que falta para a escala dizer que dias se trabalha. */
export function faltaNoPadrao(jornada: Jornada, hoje: Dia): string | null {
  if (folgaNosSeteDias(jornadaParaGravar(jornada).diasFolga)) return MENSAGEM_FOLGA_NOS_SETE_DIAS
  const { regra, proximo, falta } = descricaoDoPadrao(jornada, hoje)
  return falta ? `${regra}: ${proximo}` : null
}

function reguaDaPessoa(jornada: Jornada, pessoa: PessoaConferida | undefined, outrosPostos: string[], hojeISO: Dia) {
  const vinculo = ehFreelancer(pessoa) || ehFreelancer({ tipoJornada: jornada.tipoJornada }) ? 'freelancer' : 'clt'
  return reguaDaLei({ jornada, pessoa, hojeISO, outrosPostos, vinculo })
}

const postosDe = (lotacoes: readonly LotacaoAConferir[], nomeDoPosto: Cadastros['nomeDoPosto']): string[] =>
  lotacoes.filter(lotacaoEmVigor).map(({ postoId }) => nomeDoPosto(postoId) || 'outro posto')

type LotacaoDeAlguem = LotacaoAConferir & Pick<Lotacao, 'funcionarioId'>

function reguaDaLotacao(lotacao: LotacaoDeAlguem, { pessoaDe, lotacoesDe, nomeDoPosto }: Cadastros, hoje: Dia) {
  const outras = lotacoesDe(lotacao.funcionarioId).filter(outra => outra.postoId !== lotacao.postoId)
  return reguaDaPessoa(lotacao, pessoaDe(lotacao.funcionarioId), postosDe(outras, nomeDoPosto), hoje)
}

/** O que a lei ainda barra em quem volta ao que já teve: a semana é a que era, e não entra. */
export function bloqueiosDaVolta(
  lotacao: LotacaoDeAlguem,
  cadastros: Cadastros,
  hoje: Dia,
  liberar?: Liberar,
): string[] {
  const veredicto = reguaDaLotacao(lotacao, cadastros, hoje)
  return (liberar?.(veredicto, cadastros.contextoDe(lotacao.postoId)) ?? veredicto).bloqueios
}

export function porQueNaoReabre(lotacao: Lotacao, cadastros: Cadastros, hoje: Dia, liberar?: Liberar): string | null {
  const pessoa = cadastros.pessoaDe(lotacao.funcionarioId)
  if (!pessoa || !estaAtivaEm(pessoa, hoje)) return 'não reabri: a pessoa já saiu da empresa.'
  const [bloqueio] = lotacao.postoId ? bloqueiosDaVolta(lotacao, cadastros, hoje, liberar) : []
  return bloqueio ? `não reabri: ${bloqueio}` : null
}

/** Quem já dividia a semana com outro posto, ou fazia num deles diárias, volta aos dois se a saída de um se desfaz. */
export const dividiaASemana = (saiu: Lotacao, outra: Lotacao): boolean =>
  (paraMs(outra.criadoEm) ?? Infinity) <= (paraMs(saiu.alteracaoDaEscala?.em) ?? 0) &&
  (ehFreelancer(saiu) !== ehFreelancer(outra) || cabemNumaSemana([saiu, outra]))

/** Como está no formulário, ou guardada. */
export type LotacaoAConferir = Omit<Lotacao, 'id' | 'funcionarioId'>

export interface MudancaAConferir {
  /** Ausente na lotação que nasce. */
  antes?: LotacaoAConferir
  /** Como fica, já com o histórico da jornada. */
  depois: LotacaoAConferir
  /** O dia de que vale a mudança. */
  aPartirDe?: Dia
  /** Também as encerradas: dizem onde a pessoa estava nos dias de antes. */
  outras: readonly LotacaoAConferir[]
  pessoa: PessoaConferida | undefined
  turnos: readonly TurnoConferido[]
  ausentes?: ReadonlySet<Dia>
  nomeDoPosto: Cadastros['nomeDoPosto']
  hoje: Dia
}

const DUAS_SEMANAS = 14
const CINCO_SEMANAS = 35

/** Os dias trocados agora, semana a semana: uma repetição vai mais longe do que uma conta só alcança. */
const semanasTrocadas = ({ antes, depois, hoje }: MudancaAConferir): Dia[][] => [
  ...agruparPor(diasTrocadosAgora(antes, depois, hoje), dia => Math.floor((numeroDoDia(dia)! + 3) / 7)).values(),
]

const umaVoltaDaEscala = ({ tipoJornada }: Jornada, hoje: Dia): Dia[] =>
  diasSeguidos(hoje, (familiaDaEscala(tipoJornada).cicloDias ?? 1) > 2 ? CINCO_SEMANAS : DUAS_SEMANAS)

/** Os feriados ficam de fora: a jornada nova que passa do limite passa dele em quase todas as semanas, e não só nas que vêm. */
function conferirSemanas(mudanca: MudancaAConferir, inteira: boolean): VeredictoDaLei {
  const { antes, depois, aPartirDe, outras, turnos, ausentes, hoje, pessoa } = mudanca
  const proximos = inteira ? [umaVoltaDaEscala(depois, hoje)] : []
  const todas = [...proximos, ...semanasTrocadas(mudanca)]
  const janela = diasDaConta(todas.flat())
  if (!janela) return veredictoVazio()
  const chegaAoPosto = !antes || passaAOutroPosto(antes, depois.postoId, hoje)
  const desde = (chegaAoPosto && aPartirDe) || hoje
  const valendo = (lotacoes: readonly LotacaoAConferir[], chegada?: Dia) =>
    lotacoesValendo(lotacoes, { de: janela.deISO, ate: janela.ateISO }, { turnos, desde: chegada })
  const contas = {
    antes: valendo(antes ? [...outras, antes] : outras),
    depois: valendo([...outras, depois], chegaAoPosto ? desde : undefined),
    turnos,
    // Os turnos publicados pela lotação de antes deixam de valer com ela.
    turnosDepois: turnos.filter(t => t.origem === 'avulso' || t.postoId !== antes?.postoId || t.data < desde),
    ausentes,
  }
  const semanas = todas.map(dias => semanaAntesEDepois({ ...contas, dias, hojeISO: hoje }))
  const pior = semanas.find(semana => semana?.modo === 'trava') ?? semanas.find(semana => semana?.excede) ?? semanas[0]
  return veredictoDaSemana(pior, pessoa?.nome, antes ? 'esta mudança' : 'esta lotação')
}

/** Trocar um dia avulso só responde pela semana dele; um posto ou uma jornada novos passam pela lei inteira. */
export function conferirLotacao(mudanca: MudancaAConferir): VeredictoDaLei {
  const { antes, depois, outras, pessoa, nomeDoPosto, hoje } = mudanca
  // Tirar alguém do posto nunca é barrado: a lei confere quando a pessoa ganhar outro.
  if (!depois.postoId) return veredictoVazio()
  const inteira = !antes || antes.postoId !== depois.postoId || jornadaMudou(antes, depois)
  const daSemana = ehFreelancer(pessoa) ? veredictoVazio() : conferirSemanas(mudanca, inteira)
  if (!inteira) return daSemana
  const dosRepousos = avisoDosRepousos(repousosDaEscala(depois), hoje)
  return juntarConferencias(
    reguaDaPessoa(depois, pessoa, postosDe(outras, nomeDoPosto), hoje),
    daSemana,
    montarVeredicto({ avisos: dosRepousos ? [dosRepousos] : [] }),
  )
}

// Centenas de pessoas de um lote fazem a mesma troca: soma-se a semana uma vez só.
const semanaDasJornadas = lembrando(pedido => semanaAntesEDepois(JSON.parse(pedido)))

/** Para muita gente de uma vez, já com as liberações: a semana se soma só pelas jornadas, sem os turnos de cada um. */
export function conferirPelaEscala(
  { antes, depois }: { antes?: Lotacao; depois: LotacaoDeAlguem },
  cadastros: Cadastros,
  hoje: Dia,
  liberar?: Liberar,
): VeredictoDaLei {
  const outras = cadastros.lotacoesDe(depois.funcionarioId).filter(l => l.id !== antes?.id && lotacaoEmVigor(l))
  const jornadas = (lotacoes: readonly Jornada[]) =>
    lotacoes.map((lotacao, i) => ({ ...jornadaParaGravar(lotacao), postoId: String(i), status: 'Ativo' }))
  const pedido = {
    dias: umaVoltaDaEscala(depois, hoje),
    hojeISO: hoje,
    turnos: [],
    antes: jornadas(antes ? [...outras, antes] : outras),
    depois: jornadas([...outras, depois]),
  }
  const pessoa = cadastros.pessoaDe(depois.funcionarioId)
  const semana = depois.postoId && !ehFreelancer(pessoa) ? semanaDasJornadas(JSON.stringify(pedido)) : null
  const veredicto = juntarConferencias(
    reguaDaLotacao(depois, cadastros, hoje),
    veredictoDaSemana(semana, null, antes ? 'esta mudança' : 'esta lotação'),
  )
  return liberar?.(veredicto, cadastros.contextoDe(depois.postoId)) ?? veredicto
}
