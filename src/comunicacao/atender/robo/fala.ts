import { normalizarTexto } from '@/data/texto/basico'

export const PALAVRAS_DE_HUMANO = [
  'atendente',
  'humano',
  'pessoa',
  'falar com alguém',
  'não é robô',
  'quero falar',
  'me ajuda',
]
export const PALAVRAS_DE_MENU = ['menu', 'voltar', 'início', '0']
const PALAVRAS_DE_SAIDA = ['sair', 'parar', 'pare', 'descadastrar', 'cancelar avisos', 'stop', 'não quero mais receber']
const FRASES_DE_SAIDA = [
  'quero sair',
  'quero parar',
  'não quero mais mensagens',
  'não quero mais mensagem',
  'não quero receber mais',
  'pare de me mandar mensagem',
  'pare de me mandar mensagens',
  'para de me mandar mensagem',
  'não me mande mais mensagens',
  'me descadastre',
  'me tire da lista',
  'remover meu número',
]

/** O que a pessoa escreveu, pronto para comparar: só letras sem acento e números. */
export const normalizarFala = (texto: unknown): string =>
  normalizarTexto(texto)
    .replace(/[^a-z0-9\s]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()

/** Alguma das palavras ou frases aparece inteira no texto. */
export const contemPalavra = (texto: unknown, lista: readonly string[]): boolean => {
  const fala = ` ${normalizarFala(texto)} `
  return lista.some(palavra => fala.includes(` ${normalizarFala(palavra)} `))
}

const PEDIDOS_DE_SAIDA: ReadonlySet<string> = new Set([...PALAVRAS_DE_SAIDA, ...FRASES_DE_SAIDA].map(normalizarFala))

/** Só a mensagem inteira: "quero sair daqui" não pede para deixar de receber. */
export const ehPedidoDeSaida = (texto: unknown): boolean => PEDIDOS_DE_SAIDA.has(normalizarFala(texto))

/** O que esta mensagem muda em `recebeMassa`; nulo, nada. */
export const querReceberMassa = (texto: unknown): boolean | null =>
  ehPedidoDeSaida(texto) ? false : normalizarFala(texto) === 'voltar' ? true : null
