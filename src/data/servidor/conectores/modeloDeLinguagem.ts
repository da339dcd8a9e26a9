import type { Meios } from '@nuvem/servidor/funcoes/funcao'

const ENDERECO_PADRAO = 'https://api.anthropic.com'
// Antes dos 70 segundos da página, para ela ouvir o motivo.
const PRAZO_MS = 60_000

const FRASES = {
  'nao-configurado': 'A IA não está configurada neste servidor (ajustes IA_CHAVE e IA_MODELO).',
  prazo: 'A IA demorou demais para responder.',
  cortada: 'A resposta da IA passou do tamanho e veio cortada.',
  recusou: 'A IA não quis responder a este pedido.',
  cota: 'O limite de uso da IA acabou. Tente de novo mais tarde.',
  falhou: 'A IA não respondeu.',
}

interface PerguntaAoModelo {
  instrucoes: string
  /** O que veio de registros e de pessoas fica aqui, para não passar por ordem. Quem chama tira o que não pode sair. */
  dados: string
  /** Em tokens, da resposta. */
  maximo: number
  prazoMs?: number
}

interface ConsumoDoModelo {
  entrada: number
  saida: number
  /** Nulo sem o ajuste IA_PRECOS. */
  dolares: number | null
}

type RespostaDoModelo =
  | { ok: true; texto: string; consumo: ConsumoDoModelo }
  /** `consumo`: a resposta que não serve também é cobrada. */
  | { ok: false; motivo: keyof typeof FRASES; frase: string; consumo?: ConsumoDoModelo }

interface Mensagem {
  content: { type: string; text?: string }[]
  stop_reason: string
  usage: { input_tokens: number; output_tokens: number }
}

/** "3/15": dólares por milhão de tokens lidos e escritos. */
function consumoDe({ input_tokens: entrada, output_tokens: saida }: Mensagem['usage'], precos = ''): ConsumoDoModelo {
  const [lidos = Number.NaN, escritos = Number.NaN] = precos.split('/').map(Number)
  const dolares = (entrada * lidos + saida * escritos) / 1_000_000
  return { entrada, saida, dolares: Number.isNaN(dolares) ? null : dolares }
}

const sem = (motivo: keyof typeof FRASES, consumo?: ConsumoDoModelo): RespostaDoModelo => ({
  ok: false,
  motivo,
  frase: FRASES[motivo],
  ...(consumo && { consumo }),
})

/** Nunca lança: sem o modelo, quem chama segue sem ele e diz o motivo. */
export async function perguntarAoModelo(
  { ajustes: { variaveis }, registro }: Pick<Meios, 'ajustes' | 'registro'>,
  { instrucoes, dados, maximo, prazoMs = PRAZO_MS }: PerguntaAoModelo,
): Promise<RespostaDoModelo> {
  const { IA_CHAVE: chave, IA_MODELO: modelo, IA_ENDERECO: endereco, IA_PRECOS: precos } = variaveis
  if (!chave || !modelo) return sem('nao-configurado')
  try {
    const resposta = await fetch(`${endereco || ENDERECO_PADRAO}/v1/messages`, {
      method: 'POST',
      headers: { 'content-type': 'application/json', 'x-api-key': chave, 'anthropic-version': '2023-06-01' },
      body: JSON.stringify({
        model: modelo,
        max_tokens: maximo,
        system: instrucoes,
        messages: [{ role: 'user', content: dados }],
      }),
      // Num desvio, a chave iria junto.
      redirect: 'error',
      signal: AbortSignal.timeout(prazoMs),
    })
    if (!resposta.ok) {
      const { error } = (await resposta.json().catch(() => ({}))) as { error?: { type?: string } }
      registro.error({ status: resposta.status, tipo: error?.type }, 'o modelo de linguagem recusou o pedido')
      return sem(resposta.status === 429 ? 'cota' : 'falhou')
    }
    const { content, stop_reason: fim, usage } = (await resposta.json()) as Mensagem
    const consumo = consumoDe(usage, precos)
    const texto = content
      .map(({ text = '' }) => text)
      .join('')
      .trim()
    if (fim === 'refusal') return sem('recusou', consumo)
    if (fim !== 'end_turn') return sem('cortada', consumo)
    return texto ? { ok: true, texto, consumo } : sem('falhou', consumo)
  } catch (erro) {
    const { name, message } = erro as Error
    if (name === 'TimeoutError') return sem('prazo')
    registro.error({ erro: message }, 'o modelo de linguagem não respondeu')
    return sem('falhou')
  }
}
