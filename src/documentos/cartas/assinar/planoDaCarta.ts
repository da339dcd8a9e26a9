/*
 * Describes who takes part in a letter and derives from that plan the default deadline, the
 * validation messages, the signature places on the paper and a one-line summary. Names of the
 * company signer and the employee are not read from the queue: callers pass them in beside the
 * plan. Queue position decides whether the company comes before the employee, while the printed
 * places follow a fixed order of roles. Validation returns messages instead of throwing.
 */
import { celularNormalizado } from '@/assinaturas/envelope/contatos'
import { type AssinanteDaEmpresa, novoIdLocal } from '@/assinaturas/envelope/pedido'
import type { LembreteAutomatico, OrdemDoEnvelope } from '@/assinaturas/tipos'
import { emailValido } from '@/data/texto/email'
import type { LugarDaCarta } from '../papelDaCarta'

export type QuemDaCarta = LugarDaCarta['papel']
export type ComoParticipa = 'responde' | 'testemunha' | 'copia'

/** Da empresa e do colaborador só contam `quem` e `como`: os contatos vêm do cadastro. */
export interface ParticipanteDaCarta {
  id: string
  quem: QuemDaCarta
  como: ComoParticipa
  nome: string
  cargo: string
  email: string
  celular: string
}

/** Quem responde a uma carta que vai assinar, e em que ordem. */
export interface PlanoDaCarta {
  pedido: 'ciencia' | 'assinatura'
  ordem: OrdemDoEnvelope
  fila: ParticipanteDaCarta[]
}

/** Quem assina pela empresa nesta carta; a ordem dele é a do plano. */
export type EmpresaNoEnvio = Omit<AssinanteDaEmpresa, 'ordem'>

const MAXIMO_DE_PESSOAS_NA_CARTA = 10
const LUGARES_NA_FOLHA = 6
/**
 * The keys double as the list of accepted requests: validarPlanoDaCarta looks them up with `in`,
 * so a new kind of request needs its entry here.
 */
const PRAZO_PADRAO_DA_CARTA: Readonly<Record<PlanoDaCarta['pedido'], number>> = { ciencia: 7, assinatura: 10 }
/**
 * Added only to a sequential plan with the company ahead of the employee: an 'assinatura' letter
 * then gets 10 + 5 = 15 days, against 10 in parallel.
 */
const DIAS_A_MAIS_COM_A_EMPRESA_PRIMEIRO = 5
export const LEMBRETE_PADRAO_DA_CARTA: Readonly<LembreteAutomatico> = { vezesPorDia: 1, porDias: 3 }

export const ROTULOS_DE_QUEM: Readonly<Record<QuemDaCarta, string>> = {
  empresa: 'Pela empresa',
  colaborador: 'Colaborador',
  cliente: 'Do cliente',
  outro: 'Outra pessoa',
}

export const responde = ({ como }: Pick<ParticipanteDaCarta, 'como'>): boolean => como !== 'copia'

/** Numa carta que todos recebem ao mesmo tempo, ninguém espera pela empresa. */
export const empresaVemPrimeiro = ({ ordem, fila }: Pick<PlanoDaCarta, 'ordem' | 'fila'>): boolean => {
  const lugar = (procurado: QuemDaCarta) => fila.findIndex(({ quem }) => quem === procurado)
  // findIndex gives -1 for someone absent. Without the >= 0 test a missing company would count as
  // first, since -1 is below the employee's index; a missing employee makes the last comparison
  // false.
  return ordem === 'sequencial' && lugar('empresa') >= 0 && lugar('empresa') < lugar('colaborador')
}

/** Em dias. */
export const prazoPadraoDaCarta = (plano: PlanoDaCarta): number =>
  PRAZO_PADRAO_DA_CARTA[plano.pedido] + (empresaVemPrimeiro(plano) ? DIAS_A_MAIS_COM_A_EMPRESA_PRIMEIRO : 0)

/**
 * Fields in dados replace the defaults, the generated id included; quem is written last, so the
 * role is the one given as argument.
 */
export const novoParticipante = (
  quem: QuemDaCarta,
  dados: Partial<Omit<ParticipanteDaCarta, 'quem'>> = {},
): ParticipanteDaCarta => ({
  id: novoIdLocal('p'),
  como: 'responde',
  nome: '',
  cargo: '',
  email: '',
  celular: '',
  ...dados,
  quem,
})

/** O colaborador toma ciência; a empresa entra quando já se escolheu quem assina por ela. */
export const planoPadraoDaCarta = (empresa?: EmpresaNoEnvio | null, idDaEmpresa?: string): PlanoDaCarta => ({
  pedido: 'ciencia',
  ordem: 'paralela',
  fila: [
    ...(empresa ? [novoParticipante('empresa', { id: idDaEmpresa ?? novoIdLocal('e') })] : []),
    novoParticipante('colaborador'),
  ],
})

/**
 * Each check yields its message or false, and validarPlanoDaCarta filters out the false ones. A
 * filled-in e-mail or phone must be valid even when the other one would be enough.
 */
function problemasDoContato(participante: ParticipanteDaCarta): (string | false)[] {
  const { quem, nome, email, celular } = participante
  const rotulo = ROTULOS_DE_QUEM[quem]
  if (quem === 'empresa' || quem === 'colaborador') return []
  // Adding the name keeps messages about two people of the same role distinct; otherwise the
  // removal of duplicates at the end of the validation would merge them.
  const quemE = nome.trim() ? `${rotulo} (${nome.trim()})` : rotulo
  return [
    nome.trim().length < 3 && `${rotulo}: escreva o nome de quem recebe (3 letras ou mais).`,
    !!email.trim() && !emailValido(email.trim()) && `${quemE}: e-mail inválido.`,
    !!celular.trim() && !celularNormalizado(celular) && `${quemE}: celular inválido (use DDD + número).`,
    !email.trim() &&
      !celular.trim() &&
      `${quemE}: informe o e-mail ou o celular (WhatsApp) — é por onde chegam o link${responde(participante) ? ' e o código' : ' da cópia'}.`,
  ]
}

export function validarPlanoDaCarta({ pedido, ordem, fila }: PlanoDaCarta): string[] {
  const quantos = (quem: QuemDaCarta) => fila.filter(participante => participante.quem === quem).length
  // Witnesses count as responding and take a place on the sheet; only copies do not. Ten people
  // with six responding and four copies fit both limits, while seven responding are refused.
  const respondem = fila.filter(responde).length
  const problemas = [
    !(pedido in PRAZO_PADRAO_DA_CARTA) && 'Escolha o que a carta pede: ciência ou assinatura.',
    ordem !== 'paralela' && ordem !== 'sequencial' && 'Escolha a ordem: todos ao mesmo tempo ou um depois do outro.',
    quantos('colaborador') !== 1 &&
      'A carta é do colaborador: ele aparece uma vez na lista (para responder ou só receber a cópia).',
    quantos('empresa') > 1 && 'A empresa aparece uma vez só.',
    fila.length > MAXIMO_DE_PESSOAS_NA_CARTA && `No máximo ${MAXIMO_DE_PESSOAS_NA_CARTA} pessoas por carta.`,
    !respondem && 'Ao menos uma pessoa tem de responder (assinar ou tomar ciência).',
    respondem > LUGARES_NA_FOLHA &&
      `A carta tem lugar para ${LUGARES_NA_FOLHA} assinaturas numa folha — ${respondem} pessoas estão respondendo. Deixe as outras em "Só recebe a cópia".`,
    ...fila.flatMap(problemasDoContato),
  ]
  // Two unnamed people of the same role produce identical sentences, which the Set reduces to one
  // while keeping the order of the checks.
  return [...new Set(problemas.filter(problema => problema !== false))]
}

const ORDEM_DOS_LUGARES: readonly QuemDaCarta[] = ['empresa', 'colaborador', 'cliente', 'outro']

interface NomesDosLugares {
  colaborador: string
  empresa: EmpresaNoEnvio | null | undefined
}

/** Os lugares saem no papel nesta ordem, responda quem responder primeiro. */
export function lugaresDaCarta(
  { pedido, fila }: PlanoDaCarta,
  { colaborador, empresa }: NomesDosLugares,
): { participanteId: string; lugar: LugarDaCarta }[] {
  const lugarDe = ({ quem, como, nome, cargo }: ParticipanteDaCarta): LugarDaCarta => {
    // The company's place is a signature even when the letter asks only for acknowledgement. With
    // a blank cargo the sector is printed instead: setorNome 'RH' gives 'Setor RH'.
    if (quem === 'empresa')
      return {
        papel: quem,
        resposta: 'assinatura',
        nome: empresa?.nome ?? '',
        cargo: empresa?.cargo.trim() || (empresa?.setorNome ? `Setor ${empresa.setorNome}` : ''),
      }
    return {
      papel: quem,
      resposta: como === 'testemunha' ? 'testemunha' : pedido,
      nome: quem === 'colaborador' ? colaborador : nome.trim(),
      cargo: quem === 'colaborador' ? '' : cargo.trim(),
    }
  }
  // Groups by role and keeps queue order inside each role: a queue of cliente, colaborador,
  // empresa prints empresa, colaborador, cliente. Copies get no place, nor does the company while
  // its signer is not chosen. camposDaCarta relies on this order to match places to people.
  return ORDEM_DOS_LUGARES.flatMap(quem =>
    fila
      .filter(participante => participante.quem === quem && responde(participante) && (quem !== 'empresa' || !!empresa))
      .map(participante => ({ participanteId: participante.id, lugar: lugarDe(participante) })),
  )
}

const O_QUE_FAZ = {
  ciencia: 'toma ciência',
  assinatura: 'assina',
} as const

/** "Ana toma ciência; João (empresa) assina; Carla recebe a cópia" */
export function resumoDoPlano({ pedido, fila }: PlanoDaCarta, { colaborador, empresa }: NomesDosLugares): string {
  // The order of the tests matters: a client who only receives a copy must be caught before the
  // sentence for confirming receipt, which would otherwise be chosen in a 'ciencia' letter.
  const frase = ({ quem, como, nome }: ParticipanteDaCarta) => {
    if (quem === 'empresa') return `${empresa?.nome ?? 'a empresa'} assina pela empresa`
    const pessoa = quem === 'colaborador' ? colaborador : nome.trim()
    if (como === 'copia') return `${pessoa} recebe a cópia`
    if (como === 'testemunha') return `${pessoa} assina como testemunha`
    if (quem === 'cliente' && pedido === 'ciencia') return `${pessoa} confirma o recebimento`
    return `${pessoa} ${O_QUE_FAZ[pedido]}`
  }
  return fila.map(frase).join('; ')
}
