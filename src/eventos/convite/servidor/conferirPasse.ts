import { ErroDaNuvem, recusa } from '@nuvem/comum/erros'
import type { DestinoDoLink, Links } from '@nuvem/servidor/links'

/** O passe dura minutos, e o link que a pessoa recebeu continua valendo: ela só tem de mostrar o rosto de novo. */
export const conferirPasse = (
  links: Links,
  finalidade: string,
  passe: string,
  origem: string,
): Promise<DestinoDoLink> =>
  links.conferir(finalidade, passe, origem).catch((erro: unknown) => {
    throw erro instanceof ErroDaNuvem && erro.code === 'not-found'
      ? recusa('Já faz um tempo que você mostrou o rosto. Recarregue esta página e mostre-o de novo.')
      : erro
  })
