/*
 * Turns loosely typed stored documents into the rules for outgoing notices, then answers questions
 * against them: which sender a notice uses, whether it is on, and who receives it.
 * normalizarConfigDaComunicacao merges the public and the private document into one
 * ConfigDaComunicacao, and the decision functions below it take that object rather than the raw
 * data. They keep no state between calls. Some switches and recipient lists live in other config
 * documents, so callers also hand those in as docs, keyed by id.
 */
import { comoLista, comoMapa } from '@nuvem/comum/valores'
import type { AvisoDoSistema, CampoDaConfig } from '@/data/salas/aviso'
import { aparado } from '@/data/texto/basico'
import { emailValido, lerEmails } from '@/data/texto/email'
import { usuarioAtivo } from '@/sessao/permissoes/perfil'
import type { PapelBase, PerfilDeUsuario } from '@/sessao/tipos'
import { recebeCartas } from '@/shell/entrada/enderecoInterno'
import {
  type AvisoNaCentral,
  apelidosDeAvisos,
  type ConfigDaComunicacao,
  type ContaDeEmailPrincipal,
  type DestinatariosDoAviso,
  DOCUMENTO_DO_EMAIL,
  type Remetente,
  remetentePrincipal,
  type SaudeDoRemetente,
} from './tipos'

/** Documentos de `config`, por id. */
export type DocumentosDaConfig = Readonly<Record<string, object | null | undefined>>

/** Os endereços que são mesmo caixas de correio, cada um uma vez. */
export const enderecosDe = (textos: unknown): string[] =>
  lerEmails([textos].flat().join(' ')).emails.filter(recebeCartas)

/**
 * Returns a list of zero or one so that flatMap drops unreadable entries. The id in
 * remetentePrincipal is refused because it stands for the main account, which has no Remetente of
 * its own. A bad reply address loses only that field, while a bad email loses the whole sender.
 */
function lerRemetente(valor: unknown): Remetente[] {
  const { provedor, criadoEm, ...resto } = comoMapa(valor)
  const id = aparado(resto.id)
  const email = aparado(resto.email)
  if (!id || id === remetentePrincipal || !emailValido(email)) return []
  const responderPara = aparado(resto.responderPara)
  return [
    {
      id,
      nome: aparado(resto.nome),
      email,
      ...(emailValido(responderPara) && { responderPara }),
      ...(typeof provedor === 'string' && { provedor }),
      ...(typeof criadoEm === 'string' && { criadoEm }),
    },
  ]
}

/**
 * Unreadable fields are left out rather than set to undefined. The alias merge further down
 * spreads one entry over another, and an undefined key there would erase a good value.
 */
const lerAviso = (valor: unknown): AvisoNaCentral => {
  const { ligado, remetenteId } = comoMapa(valor)
  return {
    ...(typeof ligado === 'boolean' && { ligado }),
    ...(aparado(remetenteId) && { remetenteId: aparado(remetenteId) }),
  }
}

/**
 * Roles are checked only for being text, then cast. One that no user holds stays in the list and
 * adds nobody.
 */
const lerDestinatarios = (valor: unknown): DestinatariosDoAviso => {
  const { papeis, emails } = comoMapa(valor)
  return {
    papeis: [...new Set(comoLista(papeis).filter(papel => typeof papel === 'string'))] as PapelBase[],
    emails: enderecosDe(comoLista(emails)),
  }
}

/**
 * Null tells the caller to drop the entry, so a sender without a readable state has no key in
 * saude.
 */
function lerSaude(valor: unknown): SaudeDoRemetente | null {
  const { situacao, motivo, em } = comoMapa(valor)
  return situacao === 'ok' || situacao === 'erro' ? { situacao, motivo: aparado(motivo), em: aparado(em) } : null
}

/** As regras da central, do que estiver guardado: o que não se lê fica de fora. */
export function normalizarConfigDaComunicacao(
  comunicacao: unknown,
  privado: unknown,
  apelidos = apelidosDeAvisos,
): ConfigDaComunicacao {
  const guardado = comoMapa(comunicacao)
  const avisos = Object.fromEntries(
    Object.entries(comoMapa(guardado.avisos)).map(([id, valor]) => [id, lerAviso(valor)]),
  )
  // Recipients are taken only from the private document, since lerAviso ignores them in the public
  // one. The spread keeps the switch and the sender already read, and a notice known only here
  // still gets an entry.
  for (const [id, valor] of Object.entries(comoMapa(comoMapa(privado).avisos)))
    if (typeof valor === 'object' && valor) avisos[id] = { ...avisos[id], destinatarios: lerDestinatarios(valor) }
  // Must come after the private merge, so that recipients saved under an old id are carried over
  // too. The current id wins field by field: old { ligado: false, remetenteId: 'a' } with current
  // { ligado: true } gives { ligado: true, remetenteId: 'a' }.
  for (const [antigo, atual] of Object.entries(apelidos))
    if (avisos[antigo]) avisos[atual] = { ...avisos[antigo], ...avisos[atual] }
  const saude = Object.entries(comoMapa(guardado.saude)).flatMap(([id, valor]) => {
    const lida = lerSaude(valor)
    return lida ? [[id, lida] as const] : []
  })
  return {
    remetentes: comoLista(guardado.remetentes).flatMap(lerRemetente),
    areas: Object.fromEntries(
      Object.entries(comoMapa(guardado.areas)).flatMap(([area, id]) =>
        aparado(id) ? [[area, aparado(id)] as const] : [],
      ),
    ),
    avisos,
    saude: Object.fromEntries(saude),
  }
}

export interface RemetenteDoAviso {
  remetenteId: string
  origem: 'aviso' | 'area' | 'principal'
  /** Nulo na conta principal. */
  remetente: Remetente | null
}

/** De quem sai um aviso. O remetente que já não existe dá a vez ao seguinte. */
export function remetenteDoAviso(
  { avisos, areas, remetentes }: ConfigDaComunicacao,
  { id, area }: Pick<AvisoDoSistema, 'id' | 'area'>,
): RemetenteDoAviso {
  const proprio = avisos[id]?.remetenteId
  // An explicit choice of the main account has to end here. That id is not in remetentes, so the
  // loop below would pass over it and pick the area's sender instead.
  if (proprio === remetentePrincipal) return { remetenteId: remetentePrincipal, origem: 'aviso', remetente: null }
  const candidatos = [
    ['aviso', proprio],
    ['area', areas[area]],
  ] as const
  // With the notice pointing at a removed 'x' and its area at an existing 'y', the first turn
  // finds nothing and the second returns 'y' with origem 'area'.
  for (const [origem, remetenteId] of candidatos) {
    const remetente = remetentes.find(r => r.id === remetenteId)
    if (remetente) return { remetenteId: remetente.id, origem, remetente }
  }
  return { remetenteId: remetentePrincipal, origem: 'principal', remetente: null }
}

/**
 * Follows a dotted path inside one document: campo 'a.b' reads a, then b within it.
 */
const valorDoCampo = (docs: DocumentosDaConfig, { doc, campo }: CampoDaConfig): unknown =>
  campo.split('.').reduce<unknown>((valor, parte) => comoMapa(valor)[parte], docs[doc])

/** Se a empresa quer este aviso, saia ele por onde sair. */
export function avisoLigado(
  { id, obrigatorio, interruptor }: AvisoDoSistema,
  { avisos }: ConfigDaComunicacao,
  docs: DocumentosDaConfig,
): boolean {
  if (obrigatorio) return true
  const noProprio = interruptor && valorDoCampo(docs, interruptor)
  // A missing switch normally counts as on and only an explicit false turns the notice off. With
  // desligadoSemEle the field must be exactly true, so an undefined value gives true without that
  // flag and false with it.
  return avisos[id]?.ligado !== false && noProprio !== false && !(interruptor?.desligadoSemEle && noProprio !== true)
}

/** Por que um aviso não sai por e-mail; nulo quando ele está ligado. */
export function avisoDesligado(
  aviso: AvisoDoSistema,
  cfg: ConfigDaComunicacao,
  docs: DocumentosDaConfig,
): string | null {
  // Mandatory notices leave before the general switch is read, so envioDesligado does not give
  // them a reason. For the others the general switch is tested first, and its text wins when both
  // are off.
  if (aviso.obrigatorio) return null
  if ((docs[DOCUMENTO_DO_EMAIL] as ContaDeEmailPrincipal | null)?.envioDesligado)
    return 'o envio de e-mail está desligado na Central de Comunicação'
  return avisoLigado(aviso, cfg, docs) ? null : 'este aviso está desligado na Central de Comunicação'
}

type Usuario = Pick<PerfilDeUsuario, 'email' | 'role' | 'ativo'>

/** O endereço que também é de outra conta, ou de nenhuma, continua a receber. */
export function ehDeContaBloqueada(endereco: string, usuarios: readonly Usuario[]): boolean {
  // The match is exact, so endereco must be written as it is in the accounts. One inactive owner
  // blocks the address, but one inactive and one active owner do not.
  const donos = usuarios.filter(({ email }) => email === endereco)
  return donos.length > 0 && !donos.some(usuarioAtivo)
}

export interface QuemRecebeOAviso {
  emails: string[]
  /**
   * The value 'antiga' covers both the older list and the fallback to administrators; only the
   * list comes with onde.
   */
  origem: 'central' | 'antiga' | 'nenhuma'
  onde?: string
}

/** Quem da empresa recebe um aviso. `legado` é a lista de sempre, quando é quem manda o aviso que a conhece. */
export function destinatariosDoAviso({
  cfg,
  aviso,
  docs,
  usuarios,
  legado,
}: {
  cfg: ConfigDaComunicacao
  aviso: AvisoDoSistema
  docs: DocumentosDaConfig
  usuarios: readonly Usuario[]
  legado?: readonly string[]
}): QuemRecebeOAviso {
  const { destinos } = aviso
  const dosPapeis = (papeis: readonly PapelBase[]) =>
    usuarios.flatMap(({ ativo, role, email }) => (ativo && role && papeis.includes(role) && email ? [email] : []))

  const escolhidos = destinos && cfg.avisos[aviso.id]?.destinatarios
  // If the central's choice yields no usable address, for instance a role without active users,
  // the search goes on to the older list instead of stopping with nobody.
  const daCentral = escolhidos ? enderecosDe([...escolhidos.emails, ...dosPapeis(escolhidos.papeis)]) : []
  if (daCentral.length) return { emails: daCentral, origem: 'central' }

  // An empty legado still counts as given: [] is not replaced by destinos.lista, and it also rules
  // out the administrators below, so the result is 'nenhuma'.
  const deSempre = enderecosDe(legado ?? (destinos?.lista && valorDoCampo(docs, destinos.lista)))
  if (deSempre.length) return { emails: deSempre, origem: 'antiga', onde: destinos?.onde }

  const administradores = !legado && destinos?.administradores ? enderecosDe(dosPapeis(['Admin'])) : []
  return { emails: administradores, origem: administradores.length ? 'antiga' : 'nenhuma' }
}
