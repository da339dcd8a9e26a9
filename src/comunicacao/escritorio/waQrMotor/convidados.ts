/*
 * Decides who may be invited to a WhatsApp group and reads the state of the people already listed
 * in it. A new group goes through montarConvidados, which drops repeats, refuses lists that cannot
 * form a group and builds the stored records. Later sends ask podeReenviarConvite or podeConvidar,
 * and both end in podeConvidarDeNovo for the limits per person. The current time always comes in
 * as agoraMs, and refusals come back as texts to show, not as exceptions.
 */
import { FUSO_DO_NEGOCIO } from '@nuvem/comum/fuso'
import { paraMs } from '@/data/calendario/fuso'
import { celularValido, chaveDaConversa, finalDoTelefone } from '../../conversas/telefone'
import type { ClasseDoGrupo, ConvidadoDoGrupo, SituacaoDoConvidado } from '../tipos'

/** Cada passo de um convite regrava o grupo inteiro. */
export const limiteDePessoasPorGrupo = 200
/**
 * Compared with >=, so someone with envios at 2 may get one more and someone at 3 gets none.
 */
export const limiteDeConvitesPorPessoa = 3
const esperaEntreConvites = 24 * 3_600_000

export const ESCREVEU_SAIR = 'Escreveu SAIR — não recebe mensagem iniciada pela empresa.'
export const SEM_CELULAR = 'Sem celular válido no cadastro.'

/** Um colaborador e um prestador podem ter o mesmo id. */
export const chaveDoConvidado = ({ tipo, id }: Pick<ConvidadoDoGrupo, 'tipo' | 'id'>): string => `${tipo}_${id}`

export const rotulosDoConvidado: Readonly<Record<SituacaoDoConvidado, string>> = {
  aguardando: 'Espera o link do grupo',
  na_fila: 'Convite na fila',
  enviado: 'Convite enviado',
  erro: 'Convite não saiu',
  incerta: 'Não se sabe se saiu',
  fora: 'Ficou de fora',
  pelo_link: 'Entrou pelo link',
}

/**
 * The optional undefined motivo on the positive side lets a caller read .motivo without testing
 * pode first, as publicoDoGrupo does.
 */
type Veredito = { pode: true; motivo?: undefined } | { pode: false; motivo: string }
const nao = (motivo: string): Veredito => ({ pode: false, motivo })

/**
 * What the caller already looked up about a chosen person: classe, impedimento and saiu are taken
 * as given here, and nothing is fetched to confirm them.
 */
export interface Escolhido {
  tipo: ConvidadoDoGrupo['tipo']
  id: string
  nome?: string
  telefone?: string | null
  /** Ausente quando o cadastro não foi encontrado. */
  classe?: ClasseDoGrupo | null
  /** O que o impede de ser convidado, como ter saído da empresa. */
  impedimento?: string | null
  /** Escreveu SAIR. */
  saiu?: boolean
}

/**
 * Keyed by chaveDoConvidado, as in "colaborador_ana", not by telephone.
 */
export type Convidados = Record<string, ConvidadoDoGrupo>

/**
 * On success convidados also holds the people left out, so aConvidar plus fora equals the number
 * of records.
 */
export type ListaDeConvidados =
  | { ok: false; motivo: string }
  | { ok: true; classe: ClasseDoGrupo; convidados: Convidados; aConvidar: number; fora: number }

/**
 * The first entry for a key wins, even when a later one carries different data. Entries of another
 * tipo or without id vanish silently and count nowhere. The order of the list is kept, and
 * montarConvidados depends on it to decide who gets a shared number.
 */
function semRepetidos(escolhidos: readonly Escolhido[] | null | undefined): [string, Escolhido][] {
  const porChave = new Map<string, Escolhido>()
  for (const escolhido of escolhidos ?? []) {
    // A null entry fails the includes test through the optional chaining, so .id is never read on
    // it.
    if (!['colaborador', 'prestador'].includes(escolhido?.tipo) || !escolhido.id) continue
    const chave = chaveDoConvidado(escolhido)
    if (!porChave.has(chave)) porChave.set(chave, escolhido)
  }
  return [...porChave]
}

const MAIOR_NOME = 120

/**
 * A non-empty motivo is what turns the record into 'fora'; without one it starts as 'aguardando'.
 * The record keeps the conversation key and the final digits derived from the telephone, not the
 * telephone field itself.
 */
export function novoConvidado(escolhido: Escolhido, motivo: string | null): ConvidadoDoGrupo {
  const numero = celularValido(escolhido.telefone)
  return {
    tipo: escolhido.tipo,
    id: escolhido.id,
    nome:
      String(escolhido.nome ?? '')
        .slice(0, MAIOR_NOME)
        .trim() || 'Sem nome',
    chave: chaveDaConversa(numero),
    final: finalDoTelefone(numero),
    situacao: motivo ? 'fora' : 'aguardando',
    motivo,
    itemId: null,
    envios: 0,
    enviadoEm: null,
    entrouEm: null,
  }
}

/** Por que o cadastro desta pessoa não deixa que ela seja convidada; nulo quando nada impede. */
export const impedimentoDoCadastro = ({ classe, impedimento, telefone, saiu }: Escolhido): string | null =>
  (!classe && 'Cadastro não encontrado.') ||
  impedimento ||
  (!celularValido(telefone) && SEM_CELULAR) ||
  (saiu && ESCREVEU_SAIR) ||
  null

/** Os convidados de um grupo novo, ou por que ele não pode ser criado com esta lista. */
export function montarConvidados(escolhidos: readonly Escolhido[] | null | undefined): ListaDeConvidados {
  const recusar = (motivo: string) => ({ ok: false, motivo }) as const
  const lista = semRepetidos(escolhidos)
  if (!lista.length) return recusar('Escolha quem vai receber o convite.')
  // Measured after the repeats are gone: 201 entries with one person twice pass as 200.
  if (lista.length > limiteDePessoasPorGrupo)
    return recusar(
      `No máximo ${limiteDePessoasPorGrupo} pessoas por grupo (a lista tem ${lista.length}). Divida em dois grupos.`,
    )
  // Counted before any impediment is looked at, so a prestador without a telephone still makes the
  // list mixed. Someone with no classe counts on neither side.
  const daClasse = (classe: ClasseDoGrupo) => lista.filter(([, escolhido]) => escolhido.classe === classe).length
  const funcionarios = daClasse('funcionario')
  const prestadores = daClasse('prestador')
  if (funcionarios && prestadores)
    return recusar(
      `Funcionário e prestador de eventos não podem ficar no mesmo grupo (risco de vínculo trabalhista). A lista tem ${funcionarios} funcionário(s) e ${prestadores} prestador(es) de eventos — crie um grupo para cada.`,
    )
  if (!funcionarios && !prestadores)
    return recusar('Nenhum cadastro da lista foi encontrado. Atualize a página e escolha de novo.')

  // Maps each conversation key to the name of the person who will receive the invitation on it.
  const donoDoNumero = new Map<string, string>()
  const convidados: Convidados = {}
  for (const [chave, escolhido] of lista) {
    const numero = chaveDaConversa(celularValido(escolhido.telefone))
    const outro = donoDoNumero.get(numero)
    // A problem in the person's own record outranks a shared number. Someone without a valid
    // mobile therefore stops at SEM_CELULAR, and the key made from a missing number never enters
    // the map.
    const motivo =
      impedimentoDoCadastro(escolhido) ??
      (outro === undefined ? null : `Mesmo celular de ${outro} — o convite vai uma vez só.`)
    const convidado = novoConvidado(escolhido, motivo)
    convidados[chave] = convidado
    // Only someone who will be invited takes the number. If a person who left the company comes
    // first with the same mobile as ana, ana is still invited, and the next one with that mobile
    // is refused with her name.
    if (!motivo) donoDoNumero.set(numero, convidado.nome)
  }
  // Two people with the same key cannot both lack a motivo, so the size of the map is the number
  // of invitations.
  const aConvidar = donoDoNumero.size
  if (!aConvidar)
    return recusar('Ninguém da lista pode receber o convite (sem celular válido, escreveu SAIR ou saiu da empresa).')
  // Mixed and empty cases were refused above, so exactly one of the two counts is above zero here.
  const classe = funcionarios ? 'funcionario' : 'prestador'
  return { ok: true, classe, convidados, aConvidar, fora: lista.length - aConvidar }
}

/**
 * Compares entry with exit, so someone who left at 11h and came back at 12h is inside again, while
 * equal times count as outside. A missing exit is read as 0, and an entry that paraMs cannot
 * convert as 1, which keeps that person inside when there is no exit.
 */
export const noGrupo = ({ entrouEm, saiuEm }: Pick<ConvidadoDoGrupo, 'entrouEm' | 'saiuEm'>): boolean =>
  !!entrouEm && (paraMs(saiuEm) ?? 0) < (paraMs(entrouEm) ?? 1)

/** Este grupo ainda não mandou convite a esta pessoa: quem ficou de fora também pode vir a recebê-lo. */
export const nuncaConvidado = (convidado: ConvidadoDoGrupo | null | undefined): boolean =>
  !convidado || (convidado.situacao === 'fora' && !convidado.envios)

/**
 * The zone is fixed so that the hour in the refusal text does not follow the machine that runs the
 * code.
 */
const DIA_E_HORA = new Intl.DateTimeFormat('pt-BR', {
  ...({ day: '2-digit', month: '2-digit', hour: '2-digit', minute: '2-digit' } as const),
  timeZone: FUSO_DO_NEGOCIO,
})

/**
 * The count is checked before the wait, so a person at the limit is never told a time to try
 * again. A null guest, or one without ultimoEnvioEm and below the limit, may be invited. The wait
 * ends at exactly 24 h: a send 23 h ago is refused, one 24 h ago passes.
 */
export function podeConvidarDeNovo(convidado: Partial<ConvidadoDoGrupo> | null | undefined, agoraMs: number): Veredito {
  if (Math.floor(Number(convidado?.envios) || 0) >= limiteDeConvitesPorPessoa)
    return nao(`Já recebeu ${limiteDeConvitesPorPessoa} convites — o limite por pessoa.`)
  const ultimo = paraMs(convidado?.ultimoEnvioEm)
  if (ultimo !== null && agoraMs - ultimo < esperaEntreConvites)
    return nao(
      `Recebeu convite há menos de 24 h — pode convidar de novo a partir de ${DIA_E_HORA.format(ultimo + esperaEntreConvites)}.`,
    )
  return { pode: true }
}

/**
 * Facts that are not in the guest's record and that the caller must supply at the time of the
 * request.
 */
interface NoMomento {
  temLink: boolean
  agoraMs: number
  /** Escreveu SAIR depois de convidado. */
  saiu?: boolean
}

const NA_FILA = 'O convite ainda está na fila.'

/**
 * The order of the tests chooses which reason is shown when several apply. Someone left out gets
 * the motivo stored at that time, and someone in the queue is refused whether or not there is a
 * link. A person who entered and later left passes noGrupo and is judged by the limits alone.
 */
export function podeReenviarConvite(convidado: ConvidadoDoGrupo, { temLink, agoraMs, saiu }: NoMomento): Veredito {
  const { situacao, motivo } = convidado
  if (situacao === 'fora') return nao(motivo || 'Ficou de fora.')
  if (noGrupo(convidado)) return nao('Já está no grupo.')
  if (situacao === 'na_fila') return nao(NA_FILA)
  if (situacao === 'aguardando' && !temLink) return nao('O grupo ainda não tem link — clique em "Renovar link".')
  if (saiu) return nao(ESCREVEU_SAIR)
  return podeConvidarDeNovo(convidado, agoraMs)
}

/** Se cabe convidar alguém do público: o convite que já espera a vez não se pede outra vez. */
export const podeConvidar = (convidado: ConvidadoDoGrupo | null | undefined, agoraMs: number): Veredito =>
  convidado?.situacao === 'na_fila' || convidado?.situacao === 'aguardando'
    ? nao(NA_FILA)
    : podeConvidarDeNovo(convidado, agoraMs)

export const MESMO_CELULAR = 'O mesmo celular já foi convidado.'

/** De quem é cada número que este grupo já chamou: o convite vai uma vez só a cada telefone. */
export const donosDosNumeros = (convidados: Convidados): Map<string, string> =>
  new Map(Object.entries(convidados).flatMap(([dono, c]) => (c.situacao === 'fora' ? [] : [[c.chave, dono] as const])))

/**
 * The satisfies clause makes a new situation fail to compile until it is given a counter. An
 * uncertain send is counted with the errors.
 */
const CONTA_COMO = {
  aguardando: 'naFila',
  na_fila: 'naFila',
  enviado: 'enviados',
  erro: 'erros',
  incerta: 'erros',
  fora: 'fora',
  pelo_link: 'peloLink',
} as const satisfies Record<SituacaoDoConvidado, string>

/**
 * One person may add to two counters, the one for the situation and the one for presence: a guest
 * in 'erro' who is in the group adds to both erros and noGrupo. The counters therefore need not
 * add up to total.
 */
export function contarConvidados(convidados: Convidados | null | undefined) {
  const contas = { total: 0, naFila: 0, enviados: 0, erros: 0, fora: 0, noGrupo: 0, sairam: 0, peloLink: 0 }
  for (const convidado of Object.values(convidados ?? {})) {
    if (!convidado || typeof convidado !== 'object') continue
    contas.total++
    // A stored situation outside the table counts in total only; without this test the increment
    // would create a NaN entry under an undefined key.
    if (Object.hasOwn(CONTA_COMO, convidado.situacao)) contas[CONTA_COMO[convidado.situacao]]++
    if (noGrupo(convidado)) contas.noGrupo++
    else if (convidado.saiuEm) contas.sairam++
  }
  return contas
}

/** Quem recebeu um convite, ou devia ter recebido, e nunca entrou no grupo. Quem saiu dele saiu porque quis. */
export const naoEntraram = (convidados: Convidados | null | undefined): ConvidadoDoGrupo[] =>
  Object.values(convidados ?? {}).filter(
    convidado => !convidado.entrouEm && ['enviado', 'erro', 'incerta'].includes(convidado.situacao),
  )
