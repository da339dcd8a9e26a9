import type { TabelaDeAcesso } from '../../comum/acesso'
import type { Copia } from './copias'
import type { Heranca } from './herancas'
import type { Historico } from './historicos'
import type { CopiaReunida } from './reunioes'

/** O que a tabela de acesso manda o servidor manter sozinho, a partir do que as pessoas gravam. */
export function derivadosDe<Ator>(tabela: TabelaDeAcesso<Ator>) {
  const copias: Copia[] = []
  const reunioes: CopiaReunida[] = []
  const historicos: Historico[] = []
  const herancas: Heranca[] = []
  for (const [para, { copiaDe, historicoDe, herda }] of Object.entries(tabela)) {
    if (copiaDe) {
      const { colecao: de, campos, reune } = copiaDe
      if (reune) reunioes.push({ de, para, campos, reune })
      else copias.push({ de, para, campos })
    }
    if (historicoDe) historicos.push({ ...historicoDe, para })
    if (herda) herancas.push({ ...herda, para })
  }
  return { copias, reunioes, historicos, herancas }
}
