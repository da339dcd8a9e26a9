import { mensagemDoErroDoEsocial } from '@/cadastro/esocial/pedirAoEsocial'

/** A janela de confirmação só mostra a mensagem do erro: as pendências da recusa têm de ir nela. */
export const pedirNaJanela = <T>(pedido: Promise<T>): Promise<T> =>
  pedido.catch(erro => {
    throw new Error(mensagemDoErroDoEsocial(erro), { cause: erro })
  })
