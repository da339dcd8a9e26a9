import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { type AcessoDoContador, VINCULOS } from '../../tipos'

const atende = (vinculo: AcessoDoContador | null): string =>
  vinculo?.situacao === 'ATIVO' ? String(vinculo.empresas) : ''

/** Quem acaba de chegar não espera a madrugada para ter agenda. */
export default gatilho<AcessoDoContador>({
  colecao: VINCULOS,
  quando: ({ antes, depois }) => atende(depois) !== '' && atende(depois) !== atende(antes),
  executar: async ({ ambiente }, { banco }) => (await import('./manterAgenda')).manterAgenda(banco, ambiente),
})
