import { caminhoDaColecao } from '../../comum/caminhos'
import type { Gravacao } from '../../comum/escrita'
import type { Armazem, Mudanca, MudancasDoAmbiente, OpcoesDaGravacao, Perguntas } from './porta'

/** O mesmo armazém, que grava de outro jeito. */
export const comOutraGravacao = (armazem: Armazem, gravar: Armazem['gravar']): Armazem => ({
  get historia() {
    return armazem.historia
  },
  valeAte: (historia, ambiente) => armazem.valeAte(historia, ambiente),
  consultar: consulta => armazem.consultar(consulta),
  fatias: (consulta, qualquerOrdem) => armazem.fatias(consulta, qualquerOrdem),
  contar: consulta => armazem.contar(consulta),
  ambientesCom: procurados => armazem.ambientesCom(procurados),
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

/** As mudanças de cada ambiente, completadas por uma regra de cada vez: a seguinte já vê o que a anterior fez. */
export function* umPorUm<Regra>(
  commits: readonly MudancasDoAmbiente[],
  regras: readonly Regra[],
  completar: (commit: MudancasDoAmbiente, regra: Regra) => Perguntas<Mudanca[]>,
): Perguntas<MudancasDoAmbiente[]> {
  const completos: MudancasDoAmbiente[] = []
  for (const { ambiente, mudancas } of commits) {
    let todas = mudancas
    for (const regra of regras) todas = yield* completar({ ambiente, mudancas: todas }, regra)
    completos.push({ ambiente, mudancas: todas })
  }
  return completos
}
