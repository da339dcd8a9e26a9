import { enderecoDaFuncao } from '@nuvem/cliente/funcoes'
import { CABECALHO_DA_SESSAO } from '../envelope/constantes'

export interface LinkDeQuemAssina {
  orgId: string
  token: string
}

interface ArquivoPedido extends LinkDeQuemAssina {
  /** O documento assinado por todos. */
  final?: boolean
  documentoId?: string
  /** O arquivo para assinar fora daqui. */
  digital?: boolean
}

const endereco = (consulta: Record<string, string>): string =>
  `${enderecoDaFuncao('assinaturaArquivo')}?${new URLSearchParams(consulta)}`

export function enderecoDoArquivo({ orgId, token, final, documentoId, digital }: ArquivoPedido): string {
  const qual: Record<string, string> = final
    ? { final: '1' }
    : digital
      ? { digital: '1' }
      : documentoId
        ? { doc: documentoId }
        : {}
  return endereco({ org: orgId, token, ...qual })
}

/** Para onde vai, por POST, o PDF que a pessoa assinou fora daqui. */
export const enderecoDoEnvioAssinado = ({ orgId, token }: LinkDeQuemAssina): string => endereco({ org: orgId, token })

/** A sessão vai no cabeçalho, e nada fica guardado pelo caminho. */
export const pedirArquivo = (url: string, sessao: string, pedido: RequestInit = {}): Promise<Response> =>
  fetch(url, {
    ...pedido,
    headers: { ...pedido.headers, [CABECALHO_DA_SESSAO]: sessao },
    cache: 'no-store',
    referrerPolicy: 'no-referrer',
  })
