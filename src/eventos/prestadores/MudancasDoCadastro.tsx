/*
 * Shows the change history of one record, newest entry first, with the date, the author and each
 * field's old and new value. The entries come from a collection of their own, filtered by the
 * person's id.
 */
import { onde } from '@nuvem/cliente/banco'
import { dataHoraBr } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { BlocoDaJanela } from '@/data/ui/janelas/Janela'

export function MudancasDoCadastro({ prestadorId }: { prestadorId: string }) {
  const { data: historico } = useCollection('prestadores_historico', onde('prestadorId', '==', prestadorId))
  // With no entries this yields false, so not even the block's title is drawn. The sort uses
  // toSorted because the array belongs to the reading hook and must not be reordered in place.
  return (
    historico.length > 0 && (
      <BlocoDaJanela titulo="O que mudou no cadastro">
        <ul className="flex flex-col gap-2">
          {historico
            .toSorted((a, b) => (a.em < b.em ? 1 : -1))
            .map(({ id, em, por, mudancas }) => (
              <li key={id}>
                <span className="text-slate-600">
                  {dataHoraBr(em)}, {por}
                </span>
                <ul className="pl-4">
                  {mudancas.map(({ campo, de, para }) => (
                    <li key={campo}>
                      {campo}: {de} → {para}
                    </li>
                  ))}
                </ul>
              </li>
            ))}
        </ul>
      </BlocoDaJanela>
    )
  )
}
