/*
 * Fetches a protected file through a server function, sending the user's token, and returns it as
 * a Blob. HTTP refusals and network failures become sentences that the screen can show as they
 * are.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import { enderecoDaFuncao } from '@nuvem/cliente/funcoes'
import { caminhoProtegidoDe, tipoPelaExtensao } from './nomes'

const PRAZO_MS = 60_000

const TEXTOS: Readonly<Record<number, string>> = {
  401: 'Sua sessão expirou. Entre de novo para abrir o documento.',
  403: 'Seu acesso não permite abrir este documento.',
  404: 'O documento não existe mais.',
  429: 'Muitos pedidos seguidos. Espere um minuto e tente de novo.',
}

const textoDoStatusDaResposta = (status: number): string =>
  TEXTOS[status] ?? 'O servidor não conseguiu entregar o documento agora. Tente de novo em instantes.'

const DEMOROU = 'O documento demorou demais para chegar — verifique a internet e tente de novo.'
/**
 * Looked up by the error's name: the timeout signal rejects with TimeoutError, and fetch reports a
 * network failure as TypeError.
 */
const TEXTO_DA_FALHA: Readonly<Record<string, string>> = {
  TimeoutError: DEMOROU,
  AbortError: DEMOROU,
  TypeError: 'Não consegui buscar o documento — verifique a internet e tente de novo.',
}

/** Os bytes de um arquivo que não tem endereço próprio: o servidor confere a cada vez se a pessoa pode lê-lo. */
export async function baixarArquivoProtegido(caminhoOuEndereco: string): Promise<Blob> {
  const caminho = caminhoProtegidoDe(caminhoOuEndereco)
  // Without a user there is no point in asking for a token, so this gives the same sentence as a
  // 401 from the server.
  if (!autenticacao().usuario) throw new Error(textoDoStatusDaResposta(401))
  const token = await autenticacao().token()
  const endereco = enderecoDaFuncao('arquivoProtegido')
  try {
    const resposta = await fetch(endereco, {
      method: 'POST',
      headers: { Authorization: `Bearer ${token}`, 'Content-Type': 'application/json' },
      body: JSON.stringify({ caminho }),
      signal: AbortSignal.timeout(PRAZO_MS),
    })
    if (!resposta.ok) throw new Error(textoDoStatusDaResposta(resposta.status))
    // The type comes from the path's extension, not from the response header, which keeps to the
    // short list in tipoPelaExtensao.
    return new Blob([await resposta.arrayBuffer()], { type: tipoPelaExtensao(caminho) })
  } catch (erro) {
    // The error thrown above for a refused status is named "Error", has no entry in the table and
    // passes through with its own sentence.
    const frase = TEXTO_DA_FALHA[(erro as Error).name]
    throw frase ? new Error(frase, { cause: erro }) : erro
  }
}
