import { rotaDoArquivo } from '@nuvem/comum/rotas'

const SEGURO = /^(?:https:\/\/|http:\/\/(?:localhost|127\.0\.0\.1)[:/])/i
/** Numa rede interna, o sistema pode estar sem https; de outro servidor, o navegador não abre a imagem. */
const DO_SISTEMA = new RegExp(`^(?:https?://[^/?#]+)?${rotaDoArquivo('')}[^/]`, 'i')
const MAIOR_ENDERECO = 1_200

/** Só o endereço seguro, ou o de um arquivo guardado neste sistema. */
export const enderecoDeImagem = (url: unknown): string =>
  typeof url === 'string' && url.length <= MAIOR_ENDERECO && (SEGURO.test(url) || DO_SISTEMA.test(url)) ? url : ''
