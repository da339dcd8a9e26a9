import type {
  Atendente,
  ConversaDoEscritorio,
  ConversaWhatsApp,
  DirecaoDaMensagem,
  OrigemDaConversa,
  VinculoDaConversa,
} from '../tipos'
import { chaveDaConversa, formatarTelefone, telefoneDaPlataforma } from './telefone'

export const SELO_DA_ORIGEM: Readonly<Record<OrigemDaConversa, string>> = { oficial: 'Oficial', qr: 'Escritório' }

/** Uma conversa como as caixas a listam, venha de que número vier. */
export interface ItemDaCaixa {
  /** Não se repete entre os dois números. */
  chave: string
  origem: OrigemDaConversa
  selo: string
  conversaId: string
  nome: string
  nomePerfilWa: string
  telefoneDoDoc: string
  telefoneLegivel: string
  /** Junta as conversas do mesmo telefone nos dois números. */
  pessoa: string
  vinculo: VinculoDaConversa | null
  vinculoNome: string
  naoLidas: number
  ultimaMsgEm: string
  ultimaMsgTexto: string
  ultimaMsgDirecao: DirecaoDaMensagem | ''
  status: 'aberta' | 'resolvida' | ''
  atribuidoA: Atendente | null
  janelaClienteEm: string | null
  grupo: boolean
}

/** O contato que esconde o número só tem um id do próprio WhatsApp. */
const SEM_NUMERO = 'lid_'
const DE_GRUPO = 'g_'

export const idSemNumero = (userId: string): string => SEM_NUMERO + userId.replaceAll('/', '_')
/** O que vem depois do "@" é igual em todos os grupos. */
export const idDaConversaDoGrupo = (jid: string): string => DE_GRUPO + jid.split('@')[0]!.replaceAll('/', '_')
export const ehConversaSemNumero = (conversaId: string): boolean => conversaId.startsWith(SEM_NUMERO)

const primeiroTexto = (...textos: (string | null | undefined)[]): string =>
  textos.map(texto => texto?.trim()).find(Boolean) ?? ''

/** Uma chave guarda o código do país sem o "+"; a curta é um número que ficou sem o código de área. */
const numeroDaChave = (chave: string): string => (chave.length >= 10 ? telefoneDaPlataforma(chave) : chave)

function numerosDaConversa(origem: OrigemDaConversa, conversa: Partial<ConversaWhatsApp & ConversaDoEscritorio>) {
  const id = conversa.id ?? ''
  const semNumero = ehConversaSemNumero(id)
  if (origem === 'qr') {
    const doEndereco = semNumero || id.startsWith(DE_GRUPO) ? '' : (conversa.jid?.split(/[:@]/)[0] ?? '')
    return { telefoneDoDoc: '', mostrado: telefoneDaPlataforma(doEndereco) }
  }
  const chave = primeiroTexto(conversa.chave, id)
  const telefoneDoDoc = primeiroTexto(conversa.telefone) || (semNumero ? chave : numeroDaChave(chave))
  return { telefoneDoDoc, mostrado: semNumero && !conversa.telefone ? '' : telefoneDoDoc }
}

const umDe = <T extends string>(valor: unknown, aceitos: readonly T[]): T | '' => aceitos.find(a => a === valor) ?? ''

export function conversaNaCaixa(
  origem: OrigemDaConversa,
  conversa: Partial<ConversaWhatsApp> | Partial<ConversaDoEscritorio>,
): ItemDaCaixa {
  const { nome, nomePerfilWa, vinculo, naoLidas, atribuidoA, ultimaMsgEm, ultimaMsgTexto, ...resto } = conversa
  const conversaId = String(conversa.id ?? '')
  const { telefoneDoDoc, mostrado } = numerosDaConversa(origem, conversa)
  const telefoneLegivel = formatarTelefone(mostrado)
  const semTelefone = !conversaId || ehConversaSemNumero(conversaId) || conversaId.startsWith(DE_GRUPO)
  const dono = vinculo?.id ? vinculo : null
  return {
    chave: `${origem}:${conversaId}`,
    origem,
    selo: SELO_DA_ORIGEM[origem],
    conversaId,
    nome: primeiroTexto(nome, nomePerfilWa, dono?.nome, telefoneLegivel, 'Contato'),
    nomePerfilWa: nomePerfilWa ?? '',
    telefoneDoDoc,
    telefoneLegivel,
    pessoa: semTelefone ? `${origem}:${conversaId}` : `tel:${conversaId}`,
    vinculo: dono,
    vinculoNome: dono?.nome ?? '',
    naoLidas: Math.max(0, Math.floor(Number(naoLidas) || 0)),
    ultimaMsgEm: ultimaMsgEm ?? '',
    ultimaMsgTexto: ultimaMsgTexto ?? '',
    ultimaMsgDirecao: umDe(conversa.ultimaMsgDirecao, ['entrada', 'saida']),
    status: umDe(conversa.status, ['aberta', 'resolvida']),
    atribuidoA: atribuidoA?.uid ? atribuidoA : null,
    janelaClienteEm: (origem === 'oficial' && 'janelaClienteEm' in resto && resto.janelaClienteEm) || null,
    grupo: origem === 'qr' && 'tipo' in resto && resto.tipo === 'grupo' && conversaId.startsWith(DE_GRUPO),
  }
}

/** O número guardado é mesmo o desta conversa; o contato sem número é achado pelo id dela. */
export const telefoneConfere = ({ telefoneDoDoc, conversaId }: ItemDaCaixa): boolean =>
  ehConversaSemNumero(conversaId)
    ? telefoneDoDoc !== ''
    : telefoneDoDoc !== '' && chaveDaConversa(telefoneDoDoc) === conversaId
