import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import type { PublicacaoNaBase } from '../tipos'

const naFila = (publicacao: PublicacaoNaBase | null) => publicacao?.atualizacoes?.situacao === 'na_fila'

/** Cada publicação, cada passagem adiante e cada desfazer chegam aos contadores dos clientes. */
export default gatilho<PublicacaoNaBase>({
  colecao: '/fiscal_global_publicacoes',
  quando: ({ antes, depois }) =>
    (naFila(depois) && (!naFila(antes) || antes?.degrau !== depois?.degrau)) ||
    (!!depois?.desfeitaEm && !antes?.desfeitaEm),
  async executar({ id }, meios) {
    const { levarAtualizacoes } = await import('./levarAtualizacoes')
    await levarAtualizacoes(meios, id)
  },
})
