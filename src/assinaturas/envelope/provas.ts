/*
 * Keeps the labels, help texts and limits used around proofs and document events, with two checks
 * beside them. `ROTULOS_DAS_EVIDENCIAS` is both the label table and the list that `ehEvidencia`
 * consults, so a kind added there is accepted at once. `cpf` is a confirmation factor but has no
 * entry there, so it does not pass as evidence.
 */
import type { EventoDoDocumento, FatorDeConfirmacao, TipoDeEvidencia } from '../tipos'

export const FATORES_DE_CONFIRMACAO: readonly { chave: FatorDeConfirmacao; nome: string; ajuda: string }[] = [
  {
    chave: 'cpf',
    nome: 'Confirmar o CPF',
    ajuda: 'a pessoa digita o CPF e ele tem de bater com o cadastrado',
  },
  { chave: 'selfie', nome: 'Selfie', ajuda: 'foto do rosto tirada na hora, pela câmera — vai para o registro' },
  { chave: 'documento', nome: 'Foto do documento', ajuda: 'frente e verso do RG ou da CNH — vai para o registro' },
  {
    chave: 'anexo',
    nome: 'Pedir um anexo',
    ajuda: 'a pessoa envia um arquivo que você pedir (atestado, comprovante)',
  },
]

export const ROTULOS_DAS_EVIDENCIAS: Readonly<Record<TipoDeEvidencia, string>> = {
  selfie: 'Selfie',
  documento: 'Foto do documento',
  anexo: 'Anexo',
}

/**
 * `Object.hasOwn` keeps inherited names such as `toString` from passing, which `in` would let
 * through.
 */
export const ehEvidencia = (tipo: unknown): tipo is TipoDeEvidencia =>
  typeof tipo === 'string' && Object.hasOwn(ROTULOS_DAS_EVIDENCIAS, tipo)

export const TAMANHO_MAXIMO_DA_FOTO = 614_400
export const TAMANHO_MAXIMO_DO_ANEXO = 5_242_880

export const EVENTOS_DO_DOCUMENTO: Readonly<Record<EventoDoDocumento, string>> = {
  'documento.criado': 'Documento criado',
  'documento.visualizado': 'Alguém abriu o documento',
  'signatario.respondeu': 'Alguém respondeu',
  'documento.concluido': 'Documento concluído',
  'documento.recusado': 'Documento recusado',
  'documento.cancelado': 'Documento cancelado',
  'documento.expirado': 'Prazo vencido',
  'documento.excluido': 'Documento na lixeira',
  'documento.restaurado': 'Documento restaurado da lixeira',
}

export const CABECALHO_DA_ASSINATURA_DO_WEBHOOK = 'X-Tarvo-Assinatura'

/** Só olha o texto: para onde o nome leva, confere-o a saída do servidor a cada chamada. */
export function enderecoDeWebhookValido(texto: string): boolean {
  // Comes first because `new URL` throws on text it can't parse.
  if (!URL.canParse(texto)) return false
  const { protocol, username, password, hostname } = new URL(texto)
  // The final dot is removed so that `localhost.` is recognized as `localhost`.
  const host = hostname.toLowerCase().replace(/\.$/, '')
  const deDentro = host === 'localhost' || /\.(local|internal)$/.test(host) || /^\d+(\.\d+){3}$/.test(host)
  // Requiring a dot refuses single-word hosts, and refusing a colon excludes IPv6 addresses, which
  // the IPv4 pattern above doesn't match.
  return protocol === 'https:' && !username && !password && host.includes('.') && !host.includes(':') && !deDentro
}
