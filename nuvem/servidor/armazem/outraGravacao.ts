import { caminhoDaColecao } from '../../comum/caminhos'
import type { Gravacao } from '../../comum/escrita'
import type { Armazem, MudancasDoAmbiente, OpcoesDaGravacao } from './porta'

/** O mesmo armazém, que grava de outro jeito. */
export const comOutraGravacao = (armazem: Armazem, gravar: Armazem['gravar']): Armazem => ({
  get historia() {
    return armazem.historia
  },
  valeAte: (historia, ambiente) => armazem.valeAte(historia, ambiente),
  consultar: consulta => armazem.consultar(consulta),
  fatias: (consulta, qualquerOrdem) => armazem.fatias(consulta, qualquerOrdem),
  contar: consulta => armazem.contar(consulta),
  mudancasDesde: (consulta, seq) => armazem.mudancasDesde(consulta, seq),
  ouvir: aoGravar => armazem.ouvir(aoGravar),
  alcancar: (ambiente, seq) => armazem.alcancar(ambiente, seq),
  fechar: () => armazem.fechar(),
  gravar,
})

/** A conferência só do que a gravação pede, e não do que o servidor grava junto com ela. */
export function conferirSo({ escritas }: Gravacao, opcoes: OpcoesDaGravacao | undefined) {
  const pedidos = new Set(escritas.map(({ caminho }) => caminho))
  return (commits: MudancasDoAmbiente[]) =>
    opcoes?.conferir?.(
      commits.map(({ ambiente, mudancas }) => ({
        ambiente,
        mudancas: mudancas.filter(({ colecao, id }) => pedidos.has(`${caminhoDaColecao(ambiente, colecao)}/${id}`)),
      })),
    )
}
