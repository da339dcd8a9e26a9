import type { TabelaDeAcesso } from '../../comum/acesso'
import type { Copia } from './copias'
import type { Heranca } from './herancas'
import type { Historico } from './historicos'
import type { CopiaReunida } from './reunioes'

/** Quem repete um campo que o seu dono também repete de outro vem depois dele, ou ficaria com o valor antigo. */
function donosPrimeiro(herancas: readonly Heranca[]): Heranca[] {
  const vistas = new Set<Heranca>()
  const comOsDonos = (heranca: Heranca): Heranca[] => {
    if (vistas.has(heranca)) return []
    vistas.add(heranca)
    const doDono = herancas.filter(({ para, campo }) => para === heranca.de && campo === heranca.valor)
    return [...doDono.flatMap(comOsDonos), heranca]
  }
  return herancas.flatMap(comOsDonos)
}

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
    for (const campo of herda ?? []) herancas.push({ ...campo, para })
  }
  return { copias, reunioes, historicos, herancas: donosPrimeiro(herancas) }
}
