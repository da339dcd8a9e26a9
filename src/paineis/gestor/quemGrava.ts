/*
 * Decides, from a person's roles and limits, which changes to the Gestor's documents they may make
 * and which rules and sectors they may read. Nothing is written here: the checks return a boolean
 * or a list, and only a reply that comes too late is refused with a message.
 */
import type { MudancaDeDocumento } from '@nuvem/comum/acesso'
import { recusarSe } from '@nuvem/comum/erros'
import { mudou, naoApaga, soMudou, temAHoraDeAgora } from '@nuvem/comum/mudanca'
import { type Ator, temPapel } from '@/sessao/permissoes/ator'
import { limitesDaPessoa } from '@/sessao/permissoes/limites'
import { RETORNOS } from './cobranca'
import { papeisVeemARegua, REGUAS, reguasDoSetor } from './reguas'
import { IDS_DOS_SETORES } from './setores'

const HORAS = ['lidoEm', 'retornoEm', 'dispensadaEm']
export const CAMPOS_DO_DESTINATARIO: readonly string[] = ['retorno', 'situacao', ...HORAS]

/** Quem recebe a cobrança responde e dispensa; abrir e fechar é da rotina. */
export function respondeACobranca(quem: Ator, mudanca: MudancaDeDocumento): boolean {
  const { antes, depois } = mudanca
  // With no earlier document there is no recipient to match, so a creation doesn't count as a
  // reply. Fields left unchanged pass untested; a changed time must be the present one.
  const responde =
    antes?.destinatarioUid === quem.uid &&
    soMudou(mudanca, CAMPOS_DO_DESTINATARIO) &&
    (!mudou(mudanca, 'retorno') || Object.hasOwn(RETORNOS, String(depois?.retorno))) &&
    (!mudou(mudanca, 'situacao') || depois?.situacao === 'dispensada') &&
    HORAS.every(campo => !mudou(mudanca, campo) || temAHoraDeAgora(mudanca, campo))
  // Looks at the state only once the rest has passed, so whoever has no right to the change just
  // gets false.
  recusarSe(responde && mudou(mudanca, 'situacao') && antes?.situacao !== 'aberta' && 'Esta cobrança já se encerrou.')
  return responde
}

export const reguasQuePodeVer = ({ papeis }: Pick<Ator, 'papeis'>): string[] =>
  REGUAS.flatMap(regua => (papeisVeemARegua(regua, papeis) ? regua.id : []))

/**
 * A limit in even one of these leaves the person with no sector at all.
 */
const DE_QUE_SE_LIMITA = ['funcionarios', 'clientes', 'postos', 'faturas', 'despesas'] as const

/** Os setores cujo relatório os papéis desta pessoa mostram inteiro: ele fala de todas as empresas e de todas as réguas. */
export const setoresQuePodeLer = (quem: Ator): string[] =>
  DE_QUE_SE_LIMITA.some(colecao => limitesDaPessoa(colecao, quem).length)
    ? []
    : IDS_DOS_SETORES.filter(setor => reguasDoSetor(setor).every(regua => papeisVeemARegua(regua, quem.papeis)))

const DO_CONHECIMENTO: ReadonlySet<string> = new Set([
  'missao',
  'acompanha',
  'rotina',
  'grave',
  'atualizadoPorUid',
  // De toda gravação.
  'criadoEm',
  'atualizadoEm',
])

/**
 * A deletion leaves no fields to check, so being Admin is enough; otherwise the whole resulting
 * document, not just what changed, must keep to the known fields.
 */
export const editaOConhecimento = (quem: Ator, mudanca: MudancaDeDocumento): boolean =>
  temPapel(quem, 'Admin') &&
  (!naoApaga(mudanca) || Object.keys(mudanca.depois ?? {}).every(campo => DO_CONHECIMENTO.has(campo)))
