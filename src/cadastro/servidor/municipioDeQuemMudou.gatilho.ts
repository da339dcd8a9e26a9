import { gatilho } from '@nuvem/servidor/funcoes/funcao'
import { paraComparar } from '@/data/texto/basico'
import type { Funcionario } from '../tipos'
import { caminhoDaFicha } from './fichas'

const cidadeDe = ({ cidade, uf }: Funcionario): string => `${paraComparar(cidade)} — ${paraComparar(uf)}`
const codigoDe = ({ esocial }: Funcionario): string => esocial?.codMunicEndereco ?? ''

/** Em branco, se pelo nome da cidade não se sabe qual é. */
async function codigoDaCidade(ficha: Funcionario): Promise<string> {
  const { municipios } = await import('@/data/tabelas/oficiais')
  // Uma vez só: nada limita o que se escreve na ficha, e os municípios são milhares.
  const [cidade, estado] = [ficha.cidade, ficha.uf].map(paraComparar)
  const daCidade = municipios.filter(({ texto }) => {
    const [nome, uf] = texto.split(' — ').map(paraComparar)
    // Há quem escreva o estado com a cidade.
    return [nome, `${nome} ${uf}`].includes(cidade) && (!ficha.uf || uf === estado)
  })
  const atual = daCidade.find(({ codigo }) => codigo === codigoDe(ficha))
  return (atual ?? (daCidade.length === 1 ? daCidade[0] : undefined))?.codigo ?? ''
}

/** O governo recebe o código do município, e não a cidade: o da casa antiga iria com a rua da nova. */
export default gatilho<Funcionario>({
  colecao: 'funcionarios',
  quando: ({ antes, depois }) =>
    !!antes?.cidade &&
    !!depois?.cidade &&
    // Em branco ficou o de quem foi para uma cidade que não se achou: corrigido o nome dela, já se acha.
    depois.esocial?.codMunicEndereco !== undefined &&
    cidadeDe(antes) !== cidadeDe(depois) &&
    codigoDe(antes) === codigoDe(depois),
  async executar({ ambiente, id, depois }, { banco }) {
    const codigo = await codigoDaCidade(depois!)
    if (codigo === codigoDe(depois!)) return
    await banco.transacao(async t => {
      const caminho = caminhoDaFicha(ambiente, id)
      const ficha = await t.ler<Funcionario>(caminho)
      const mudouEntretanto = !ficha || cidadeDe(ficha) !== cidadeDe(depois!) || codigoDe(ficha) !== codigoDe(depois!)
      if (!mudouEntretanto) t.atualizar(caminho, { 'esocial.codMunicEndereco': codigo })
    })
  },
})
