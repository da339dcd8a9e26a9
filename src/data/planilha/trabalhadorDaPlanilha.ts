import { lerPrimeiraAba } from './primeiraAba'

addEventListener('message', ({ data }: MessageEvent<ArrayBuffer>) => {
  try {
    postMessage({ aba: lerPrimeiraAba(data) })
  } catch (erro) {
    postMessage({ erro: erro instanceof Error ? erro.message : String(erro) })
  }
})
