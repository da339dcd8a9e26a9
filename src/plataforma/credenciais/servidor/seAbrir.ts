import { ErroDaNuvem } from '@nuvem/comum/erros'

/** O que o cofre já não abre, por a chave do servidor ser outra, vale como ausente: é daqui que se cadastra de novo. */
export const seAbrir = <T>(lendo: Promise<T | null>): Promise<T | null> =>
  lendo.catch(erro => {
    if (erro instanceof ErroDaNuvem && erro.code === 'failed-precondition') return null
    throw erro
  })
