import type { PrimeiraAba } from './primeiraAba'

type Resposta = { aba: PrimeiraAba } | { erro: string }

/** A maior que alguém usa abre em segundos; há arquivos estragados que não acabam nunca. */
const PRAZO_MS = 120_000

/** Uma planilha grande leva segundos para abrir: longe da página, que continua respondendo. */
function lerAParte(conteudo: ArrayBuffer, cruas: boolean): Promise<PrimeiraAba> {
  const trabalhador = new Worker(new URL('./trabalhadorDaPlanilha.ts', import.meta.url), { type: 'module' })
  let prazo: ReturnType<typeof setTimeout>
  return new Promise<PrimeiraAba>((pronto, falhou) => {
    prazo = setTimeout(() => falhou(new Error('A leitura não acabou.')), PRAZO_MS)
    trabalhador.onmessage = ({ data }: MessageEvent<Resposta>) =>
      'aba' in data ? pronto(data.aba) : falhou(new Error(data.erro))
    trabalhador.onerror = ({ message }) => falhou(new Error(message))
    trabalhador.postMessage({ conteudo, cruas }, [conteudo])
  }).finally(() => {
    clearTimeout(prazo)
    trabalhador.terminate()
  })
}

/** A primeira aba de um arquivo xlsx, xls, ods ou CSV; com `cruas`, sem olhar o formato das células. */
export async function lerPlanilha(arquivo: Blob, { cruas = false } = {}): Promise<PrimeiraAba> {
  const conteudo = await arquivo.arrayBuffer()
  try {
    if (typeof Worker !== 'undefined') return await lerAParte(conteudo, cruas)
    return (await import('./primeiraAba')).lerPrimeiraAba(conteudo, cruas)
  } catch (erro) {
    const comSenha = erro instanceof Error && /password|encrypt/i.test(erro.message)
    console.warn('[planilha]', erro)
    throw new Error(
      comSenha
        ? 'A planilha tem senha. Salve uma cópia sem senha e tente de novo.'
        : 'Não consegui ler este arquivo como planilha. Use xlsx, xls ou CSV.',
    )
  }
}
