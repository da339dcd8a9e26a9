/*
 * Lists the saved versions of a template, newest first, with what changed in each and a button to
 * go back to an older one. The records are read by template id, sorted, normalised and then
 * compared with their neighbour. Restoring writes nothing here: the content goes to `restaurar`,
 * and the parent decides what follows.
 */
import { onde } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import type { ModeloDeDocumento } from '../modelo'
import { normalizarModeloDeDocumento } from '../normalizar'
import { VERSOES } from './gravarModeloDeDocumento'
import { mudancasEntreVersoes } from './mudancasEntreVersoes'

interface Props {
  /** Nulo, enquanto o modelo nunca se gravou. */
  id: string | null
  /**
   * Supplies the `situacao` that a restored version receives, so going back changes the content
   * without bringing back the old status.
   */
  atual: ModeloDeDocumento
  restaurar: (modelo: ModeloDeDocumento, versao: number) => void
}

export function VersoesDoModelo({ id, atual, restaurar }: Props) {
  // The hook has to run on every render, before the early returns, so a template without an id
  // reads `semColecao` instead of skipping the call.
  const { data, carregando, erro } = useCollection(id ? VERSOES : semColecao, onde('modeloId', '==', id))
  if (!id) return <p className="text-sm text-slate-600">A primeira versão aparece depois de gravar.</p>
  if (erro) return <ErroComTentar mensagem={`Não consegui ler as versões: ${erro.message}`} />
  if (carregando) return <Esqueleto linhas={3} />
  // Sorts a copy, by number and then by date, both descending. A record without a number counts as
  // 0 and goes to the end.
  const versoes = data
    .toSorted((a, b) => (b.versao || 0) - (a.versao || 0) || b.em.localeCompare(a.em))
    .map(versao => ({ ...versao, normal: normalizarModeloDeDocumento(versao.modelo) }))
  return (
    <ol className="flex flex-col divide-y divide-slate-200">
      {versoes.map(({ id: daVersao, versao, em, porNome, nota, normal }, i) => {
        // The list runs from newest to oldest, so the previous version is the next item. The
        // oldest has none and shows no changes, as happens when either side could not be
        // normalised.
        const anterior = versoes[i + 1]?.normal
        const mudancas = normal && anterior ? mudancasEntreVersoes(anterior, normal) : []
        return (
          <li key={daVersao} className="py-2.5 text-sm first:pt-0">
            <p className="font-medium text-slate-900">Versão {versao}</p>
            <p className="text-xs text-slate-600">
              {dataHoraBr(em)}, {porNome}
              {nota && ` · ${nota}`}
            </p>
            {mudancas.length > 0 && <p className="text-xs text-slate-600">Mudou: {mudancas.join('; ')}</p>}
            {i === 0 ? (
              <p className="mt-1 text-xs text-emerald-700">É a que vale hoje</p>
            ) : (
              normal && (
                <Botao
                  variante="escritorio"
                  className="mt-1.5"
                  onClick={() => restaurar({ ...normal, situacao: atual.situacao }, versao)}
                >
                  Voltar a esta versão
                </Botao>
              )
            )}
          </li>
        )
      })}
    </ol>
  )
}
