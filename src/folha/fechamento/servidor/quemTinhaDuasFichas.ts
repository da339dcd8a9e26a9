import { agruparPor } from '@/data/empresa/agruparPor'
import { somaDe } from '@/data/empresa/somaDe'
import { formatarCentavos } from '@/data/texto/dinheiro'
import type { RessalvaDaFolha } from '../../folhaFechada'
import type { LinhaAFechar } from '../montarFolhaFechada'
import type { PlanoDoFechamento } from '../planoDoFechamento'
import { primeirosNomes } from '../travasDoFechamento'

/** Juntadas as fichas com o mês reaberto, o que a pessoa recebeu por uma delas a mais ninguém lho desconta sozinho. */
export function ressalvaDeQuemTinhaDuasFichas(
  { anterior, pagas }: PlanoDoFechamento,
  linhas: readonly Pick<LinhaAFechar, 'funcionarioId' | 'funcionarioNome' | 'r'>[],
): RessalvaDaFolha[] {
  const antes = agruparPor(anterior?.linhas ?? [], ({ funcionarioId }) => funcionarioId)
  const aMais = linhas.flatMap(({ funcionarioId, funcionarioNome: nome, r }) => {
    if ((antes.get(funcionarioId)?.length ?? 0) < 2) return []
    const recebido = somaDe(pagas.get(funcionarioId)?.r.pagoAntes ?? [], parte => parte.centavos)
    return recebido > r.liquido ? { nome, centavos: recebido - r.liquido } : []
  })
  if (!aMais.length) return []
  const total = somaDe(aMais, ({ centavos }) => centavos)
  return [
    {
      chave: `duas-fichas:${aMais.length}:${total}`,
      texto: `Recebeu este mês por duas fichas, que se juntaram: ${primeirosNomes(aMais.map(({ nome }) => nome))}, ${formatarCentavos(total)} a mais. A folha não o desconta: lance-o num mês aberto, ou combine a devolução.`,
      quantos: aMais.length,
    },
  ]
}
