/*
 * Runs `lerPrimeiraAba` away from the page and answers with `aba`, or with the failure's message
 * in `erro`.
 */
import { lerPrimeiraAba } from './primeiraAba'

addEventListener('message', ({ data }: MessageEvent<{ conteudo: ArrayBuffer; cruas: boolean }>) => {
  try {
    postMessage({ aba: lerPrimeiraAba(data.conteudo, data.cruas) })
  } catch (erro) {
    postMessage({ erro: erro instanceof Error ? erro.message : String(erro) })
  }
})
