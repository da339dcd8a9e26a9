/*
 * Decides which addresses receive each message sent to a client, and converts the per-sector
 * contacts between their stored and editor forms. Stored data is first normalised against the
 * sector list and the message catalogue. A destination is then sought in order: contract addresses
 * together with the marked sectors, and the registered e-mail only if those give nobody. Storage
 * keeps just the differences from each sector's default messages, while the editor works with the
 * full list; recebidos and setorParaGravar are the two directions of that conversion and must
 * change together.
 */
import { comoLista, ehMapa } from '@nuvem/comum/valores'
import { lerEmails } from '@/data/texto/email'
import { textoLimpo } from '../empresas/textoDeFora'
import type { Cliente, ContatoDoCliente, ContatosDoSetor } from '../tipos'
import { type AvisoAoCliente, ENVIOS_AO_CLIENTE, enviosPorId } from './enviosAoCliente'
import { type IdDoSetor, SETORES_DO_CLIENTE, type SetorDoCliente } from './setoresDoCliente'

export const COLECAO_DOS_CONTATOS = 'contatos_dos_clientes'
/**
 * Applied after repeats are removed; contacts past the tenth are dropped without an error when the
 * list is cleaned.
 */
export const MAXIMO_POR_SETOR = 10
export const MAXIMO_POR_ENVIO = 20
export const MAXIMO_QUE_ABREM_RELATORIOS = 30

/**
 * A missing sector means no contacts and the default messages, not that the sector refuses
 * everything.
 */
export type ContatosPorSetor = Partial<Record<IdDoSetor, ContatosDoSetor>>

/** O cliente com os seus contatos, como os envios o recebem. */
export type ClienteComContatos = Partial<Pick<Cliente, 'nome' | 'email'>> & { contatosPorSetor?: unknown }

/** A lista de quem abre os relatórios pelo link, ao lado das dos setores. */
export const RELATORIOS = 'relatorios'

/**
 * Besides the sectors, it names the other values that can stand in a group's setor or label a
 * list; an id without a name is shown as it is.
 */
const NOMES: Readonly<Record<string, string>> = {
  ...Object.fromEntries(SETORES_DO_CLIENTE.map(({ id, nome }) => [id, nome])),
  contrato: 'Contrato',
  cadastro: 'E-mail do cadastro',
  [RELATORIOS]: 'Quem pode abrir os relatórios pelo link',
}

/** O nome de um setor, ou de outra lista ou origem de endereços. */
export const nomeDoSetor = (id: string): string => NOMES[id] ?? id

/**
 * Undefined for an unknown message and for one without paraOCliente, since no sector has an
 * undefined id.
 */
const setorDoEnvio = (envio: AvisoAoCliente | undefined) =>
  SETORES_DO_CLIENTE.find(({ id }) => id === envio?.paraOCliente)

const ehDeDinheiro = (envio: AvisoAoCliente | undefined): boolean => setorDoEnvio(envio)?.dinheiro === true

/**
 * The messages a sector receives without any mark being stored, so a new catalogue entry reaches
 * contacts already saved in its sector.
 */
const proprios = ({ id }: SetorDoCliente): string[] =>
  ENVIOS_AO_CLIENTE.filter(({ paraOCliente }) => paraOCliente === id).map(envio => envio.id)

/** O que se pode marcar num setor: o que é de dinheiro, só nos do dinheiro. */
export const enviosDoSetor = ({ dinheiro }: SetorDoCliente): AvisoAoCliente[] =>
  ENVIOS_AO_CLIENTE.filter(envio => setorDoEnvio(envio) && (dinheiro || !ehDeDinheiro(envio)))

/**
 * Own messages are received unless excluded; others only when included. For operacoes with the
 * visit report excluded and the presentation letter included, the result is checklist, patrol
 * summary, escort and letter. Starting from enviosDoSetor also discards unknown ids and money
 * messages in a sector that may not have them.
 */
const recebidos = (setor: SetorDoCliente, { incluir = [], excluir = [] }: Partial<ContatosDoSetor> = {}): string[] =>
  enviosDoSetor(setor)
    .map(({ id }) => id)
    .filter(id => (proprios(setor).includes(id) ? !excluir.includes(id) : incluir.includes(id)))

/**
 * The first contact with an address wins, and later repeats are ignored along with their name and
 * role.
 */
function limparContatos(valor: unknown): ContatoDoCliente[] {
  const porEmail = new Map<string, ContatoDoCliente>()
  for (const contato of comoLista(valor).filter(ehMapa)) {
    const { emails, tortos } = lerEmails(contato.email)
    const [email] = emails
    // An entry must hold exactly one valid address; with two, or with one valid and one malformed,
    // the whole contact is skipped rather than guessing which was meant.
    if (!email || emails.length > 1 || tortos.length > 0 || porEmail.has(email)) continue
    const nome = textoLimpo(contato.nome, 80)
    const cargo = textoLimpo(contato.cargo, 80)
    porEmail.set(email, { email, ...(nome && { nome }), ...(cargo && { cargo }) })
  }
  return [...porEmail.values()].slice(0, MAXIMO_POR_SETOR)
}

/** O setor como se guarda; nada, quando ele não tem contato nem difere do padrão. */
function setorParaGravar(setor: SetorDoCliente, contatos: unknown, avisos: readonly unknown[]): ContatosPorSetor {
  // A sector without contacts is still kept when its marks differ from the default, because an
  // exclusion alone also blocks the registered e-mail in peloCadastro.
  const limpos = limparContatos(contatos)
  const doSetor = proprios(setor)
  const incluir = enviosDoSetor(setor).flatMap(({ id }) => (avisos.includes(id) && !doSetor.includes(id) ? [id] : []))
  const excluir = doSetor.filter(id => !avisos.includes(id))
  if (!limpos.length && !incluir.length && !excluir.length) return {}
  return {
    [setor.id]: {
      contatos: limpos,
      ...(incluir.length && { incluir: incluir.sort() }),
      ...(excluir.length && { excluir: excluir.sort() }),
    },
  }
}

/**
 * Sectors whose reader returns an empty object leave no key behind, which lets contatosParaEditar
 * tell that nothing is stored by counting keys.
 */
const porSetor = (ler: (setor: SetorDoCliente) => ContatosPorSetor): ContatosPorSetor =>
  Object.assign({}, ...SETORES_DO_CLIENTE.map(ler))

export function normalizarContatosPorSetor(valor: unknown): ContatosPorSetor {
  const guardados = ehMapa(valor) ? valor : {}
  // The stored marks are expanded to the full list and reduced again, so redundant or unknown ones
  // disappear: a sector that includes its own message ends up with no incluir.
  return porSetor(setor => {
    const guardado = guardados[setor.id]
    if (!ehMapa(guardado)) return {}
    const listas = { incluir: comoLista(guardado.incluir), excluir: comoLista(guardado.excluir) } as ContatosDoSetor
    return setorParaGravar(setor, guardado.contatos, recebidos(setor, listas))
  })
}

/**
 * Only contacts count, not marks: a sector that has nothing but exclusions is still empty here.
 */
const temAlguem = (contatos: ContatosPorSetor, soDoDinheiro = false): boolean =>
  SETORES_DO_CLIENTE.some(({ id, dinheiro }) => (dinheiro || !soDoDinheiro) && !!contatos[id]?.contatos.length)

/** Com alguém marcado, o e-mail do cadastro já não responde pelo assunto. */
export const aceitaEmailDoCadastro = (envio: AvisoAoCliente | undefined, contatos: ContatosPorSetor): boolean =>
  !envio?.semReservaDoCadastro && (!setorDoEnvio(envio) || !temAlguem(contatos, ehDeDinheiro(envio)))

export interface GrupoDeDestino {
  /** Um setor, "contrato" ou "cadastro". */
  setor: string
  emails: string[]
}

/**
 * para holds the same addresses as emails, in the same order, joined by commas; motivo is empty
 * whenever there is a recipient.
 */
export interface DestinoDoEnvio {
  emails: string[]
  para: string
  porSetor: GrupoDeDestino[]
  origem: 'setores' | 'contrato' | 'cadastro' | 'ninguem'
  /** Por que ninguém recebe. */
  motivo: string
  /** Quantos endereços o limite deixou de fora. */
  cortados: number
}

/** Cada endereço uma vez só, no primeiro grupo em que aparece. */
function juntarGrupos(candidatos: readonly GrupoDeDestino[]): Pick<DestinoDoEnvio, 'porSetor' | 'cortados'> {
  const entram = new Set<string>()
  const cortados = new Set<string>()
  // The filter fills the two sets as it goes, so the order of the groups decides who gets the 20
  // places.
  const grupos = candidatos.map(({ setor, emails }) => {
    const novos = emails.filter(email => {
      if (entram.has(email)) return false
      // A repeat of an accepted address was skipped above and never counts as cut; one left out in
      // two groups counts once, because cortados is a set.
      const cabe = entram.size < MAXIMO_POR_ENVIO
      ;(cabe ? entram : cortados).add(email)
      return cabe
    })
    return { setor, emails: novos }
  })
  // Emptied groups must go: destinoDoEnvio takes the presence of a sector group as proof that a
  // sector contributed an address.
  return { porSetor: grupos.filter(({ emails }) => emails.length > 0), cortados: cortados.size }
}

function comGrupos(origem: DestinoDoEnvio['origem'], candidatos: readonly GrupoDeDestino[]): DestinoDoEnvio {
  const { porSetor, cortados } = juntarGrupos(candidatos)
  const emails = porSetor.flatMap(grupo => grupo.emails)
  return { emails, para: emails.join(', '), porSetor, origem, motivo: '', cortados }
}

const ninguem = (motivo: string): DestinoDoEnvio => ({ ...comGrupos('ninguem', []), motivo })

/**
 * Runs only after contract and sectors gave nobody, and either falls back to the registered e-mail
 * or explains why it can't.
 */
function peloCadastro(
  { nome, email }: ClienteComContatos,
  envio: AvisoAoCliente | undefined,
  contatos: ContatosPorSetor,
): DestinoDoEnvio {
  const setor = setorDoEnvio(envio)
  const cliente = nome ? `O cliente ${nome}` : 'O cliente'
  const onde = nome ? `Clientes → ${nome} → Quem recebe o quê` : 'Clientes → Quem recebe o quê'
  const oEnvio = envio ? `"${envio.nome}"` : 'este envio'
  const semNinguem = `${cliente} não tem ninguém para receber ${oEnvio}. Cadastre um e-mail em ${onde}${setor ? ` (${setor.nome})` : ''}.`

  if (envio && setor && contatos[setor.id]?.excluir?.includes(envio.id))
    return ninguem(
      `${cliente} desmarcou ${oEnvio} no setor ${setor.nome} e ninguém mais está marcado para receber. Marque alguém em ${onde}.`,
    )
  if (!aceitaEmailDoCadastro(envio, contatos)) {
    const porque = envio?.semReservaDoCadastro
      ? 'Este envio não vai para o e-mail do cadastro.'
      : ehDeDinheiro(envio)
        ? 'Com algum setor do dinheiro preenchido, fatura, cobrança e medição só vão para quem está marcado neles.'
        : 'Com a seção preenchida, só recebe quem está marcado nela.'
    return ninguem(`${semNinguem} ${porque}`)
  }
  const { emails, tortos } = lerEmails(email)
  // One valid address is enough; malformed ones beside it are ignored, and are reported only when
  // none is valid.
  if (emails.length) return comGrupos('cadastro', [{ setor: 'cadastro', emails }])
  return ninguem(
    tortos.length
      ? `${cliente} tem o e-mail do cadastro escrito errado ("${tortos[0]}"). Corrija em ${onde}.`
      : semNinguem,
  )
}

/** Quem recebe um envio: os do contrato, os setores marcados e, sem nenhum, o e-mail do cadastro. */
export function destinoDoEnvio(
  cliente: ClienteComContatos | null,
  envioId: string,
  { prioritarios = [] }: { prioritarios?: readonly string[] } = {},
): DestinoDoEnvio {
  if (!cliente) return ninguem('Este envio não está ligado a um cliente cadastrado — não há para quem mandar.')
  const envio = enviosPorId.get(envioId)
  const contatos = normalizarContatosPorSetor(cliente.contatosPorSetor)
  // Sectors with nothing stored also come through here with their default messages, but their
  // empty address list is removed when the groups are joined.
  const marcados = SETORES_DO_CLIENTE.filter(setor => recebidos(setor, contatos[setor.id]).includes(envioId))
  // The contract comes first, so its addresses take places before those of the sectors and keep
  // any address they share.
  const destino = comGrupos('setores', [
    { setor: 'contrato', emails: lerEmails(prioritarios.join(' ')).emails },
    ...marcados.map(({ id }) => ({ setor: id, emails: contatos[id]?.contatos.map(({ email }) => email) ?? [] })),
  ])
  if (destino.porSetor.some(({ setor }) => setor !== 'contrato')) return destino
  return destino.emails.length ? { ...destino, origem: 'contrato' } : peloCadastro(cliente, envio, contatos)
}

export interface SetorNoEditor {
  contatos: ContatoDoCliente[]
  /** Tudo o que o setor recebe. */
  avisos: string[]
}

export type ContatosNoEditor = Record<IdDoSetor, SetorNoEditor>

/** Quem só tinha o e-mail do cadastro continua recebendo: ele aparece onde a falta dele faria os envios pararem. */
export function contatosParaEditar({ email, contatosPorSetor }: ClienteComContatos): ContatosNoEditor {
  const guardados = normalizarContatosPorSetor(contatosPorSetor)
  const doCadastro = lerEmails(email)
    .emails.slice(0, MAXIMO_POR_SETOR)
    .map(endereco => ({ email: endereco }))
  const recebeODoCadastro: Partial<Record<IdDoSetor, boolean>> = {
    operacoes: Object.keys(guardados).length === 0,
    financeiro: !temAlguem(guardados, true),
  }
  return Object.fromEntries(
    SETORES_DO_CLIENTE.map(setor => {
      const contatos = guardados[setor.id]?.contatos ?? []
      return [
        setor.id,
        {
          contatos: recebeODoCadastro[setor.id] ? [...contatos, ...doCadastro] : contatos,
          avisos: recebidos(setor, guardados[setor.id]),
        },
      ]
    }),
  ) as ContatosNoEditor
}

/**
 * Contacts are cleaned again here, so repeats and malformed addresses left in the editor are not
 * stored.
 */
export const contatosParaGravar = (editor: ContatosNoEditor): ContatosPorSetor =>
  porSetor(setor => setorParaGravar(setor, editor[setor.id].contatos, editor[setor.id].avisos))
