import type { Funcionario } from '@/cadastro/tipos'
import { ehFreelancer } from '@/cadastro/vinculo'
import type { Dia } from '@/data/calendario/dias'
import { agruparPor } from '@/data/empresa/agruparPor'
import { diasSeguidos } from '../agenda/quadro'
import type { ContextoDaMudanca } from '../conferir/liberacoes'
import type { LotacaoConferida, TurnoConferido } from '../conferir/periodosDeTrabalho'
import { type PessoaNaRegua, reguaDaLei } from '../conferir/reguaDaLei'
import { semanaAntesEDepois } from '../conferir/semana'
import { juntarConferencias, montarVeredicto, type VeredictoDaLei, veredictoVazio } from '../conferir/veredicto'
import { veredictoDaSemana } from '../conferir/veredictoDaSemana'
import {
  diasAjustadosValidos,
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
import { descricaoDoPadrao } from '../jornada/textosDaEscala'
import type { Jornada, Lotacao } from '../tipos'
import type { Cadastros } from './cadastros'

export type PessoaConferida = PessoaNaRegua & Partial<Pick<Funcionario, 'nome' | 'vinculo' | 'admissao' | 'empresaId'>>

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

export function faltaNoHorario({ horaEntrada, horaSaida }: Jornada): string | null {
  const completo = horarioValido(horaEntrada) && horarioValido(horaSaida)
  return completo || (!horaEntrada && !horaSaida)
    ? null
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

const postosDe = (lotacoes: readonly LotacaoConferida[], nomeDoPosto: Cadastros['nomeDoPosto']): string[] =>
  lotacoes.filter(lotacaoEmVigor).map(({ postoId }) => nomeDoPosto(postoId) || 'outro posto')

/** O que a lei ainda barra nesta lotação, depois das liberações. */
export function bloqueiosDaLotacao(
  lotacao: LotacaoConferida & Pick<Lotacao, 'funcionarioId'>,
  { pessoaDe, lotacoesDe, nomeDoPosto, contextoDe }: Cadastros,
  hoje: Dia,
  liberar?: Liberar,
): string[] {
  const { funcionarioId, postoId } = lotacao
  const outras = lotacoesDe(funcionarioId).filter(outra => outra.postoId !== postoId)
  const veredicto = reguaDaPessoa(lotacao, pessoaDe(funcionarioId), postosDe(outras, nomeDoPosto), hoje)
  return (liberar?.(veredicto, contextoDe(postoId)) ?? veredicto).bloqueios
}

export interface MudancaAConferir {
  /** Ausente na lotação que nasce. */
  antes?: LotacaoConferida
  /** Como fica, já com o histórico da jornada. */
  depois: LotacaoConferida
  outras: readonly LotacaoConferida[]
  pessoa: PessoaConferida | undefined
  turnos: readonly TurnoConferido[]
  ausentes?: ReadonlySet<Dia>
  nomeDoPosto: Cadastros['nomeDoPosto']
  hoje: Dia
}

const DUAS_SEMANAS = 14
const CINCO_SEMANAS = 35

/** Os dias trocados agora, semana a semana: uma repetição vai mais longe do que uma conta só alcança. */
function semanasTrocadas({ antes, depois, hoje }: MudancaAConferir): Dia[][] {
  const trocas = (lotacao?: LotacaoConferida) =>
    diasAjustadosValidos(lotacao?.diasAjustados).map(d => `${d.data}${d.trabalha}`)
  const [eram, sao] = [trocas(antes), trocas(depois)]
  const mudaram = [...sao.filter(t => !eram.includes(t)), ...eram.filter(t => !sao.includes(t))]
  const dias = mudaram.map(troca => troca.slice(0, 10)).filter(dia => dia >= hoje)
  return [...agruparPor(dias, dia => Math.floor((numeroDoDia(dia)! + 3) / 7)).values()]
}

function conferirSemanas(mudanca: MudancaAConferir, inteira: boolean): VeredictoDaLei {
  const { antes, depois, outras, turnos, ausentes, hoje, pessoa } = mudanca
  const volta = familiaDaEscala(depois.tipoJornada).cicloDias ?? 1
  const proximos = inteira ? [diasSeguidos(hoje, volta > 2 ? CINCO_SEMANAS : DUAS_SEMANAS)] : []
  // Os turnos publicados pela lotação de antes deixam de valer com ela.
  const turnosDepois = turnos.filter(t => t.origem === 'avulso' || t.postoId !== antes?.postoId || t.data < hoje)
  const contas = {
    antes: antes ? [...outras, antes] : outras,
    depois: [...outras, depois],
    turnos,
    turnosDepois,
    ausentes,
  }
  const semanas = [...proximos, ...semanasTrocadas(mudanca)].map(dias =>
    semanaAntesEDepois({ ...contas, dias, hojeISO: hoje }),
  )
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
