import { caminhoDaFoto, fotoEhDe } from '@/data/fotos/caminhos'

export const caminhoDaFotoDaVistoria = (orgId: string, uid: string, vistoriaId: string, nome: string): string =>
  caminhoDaFoto(orgId, 'vistorias', uid, vistoriaId, nome.replace(/\.jpg$/, ''))

export const caminhoDoCupom = (orgId: string, uid: string, abastecimentoId: string): string =>
  caminhoDaFoto(orgId, 'abastecimentos', uid, abastecimentoId, 'cupom')

export const caminhoDoPainelDoAbastecimento = (orgId: string, uid: string, abastecimentoId: string): string =>
  caminhoDaFoto(orgId, 'abastecimentos', uid, abastecimentoId, 'painel')

/** Um registro pode citar o caminho que quiser: as telas só mostram as fotos que são mesmo dele. */
export const fotoEhDaVistoria = fotoEhDe('vistorias')
export const fotoEhDoAbastecimento = fotoEhDe('abastecimentos')
