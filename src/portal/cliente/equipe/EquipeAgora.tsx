/*
 * Lists the people on duty under the name of their post, each with a coloured dot, the age of the
 * last position, a role and a place. It holds no state: the posts and the clock come in as props,
 * and the texts and colours come from textosDaEquipe, which the map uses too, so a person has the
 * same colour in both.
 */
import { juntarClasses } from '@/data/texto/basico'
import { Vazio } from '@/data/ui/pagina/Vazio'
import type { EquipeDoPosto } from '../tipos'
import { corDaPessoa, minutosSemNoticia, textoDoLugar } from './textosDaEquipe'

/**
 * Used both as the hint when nobody is on the map and as the note under the list, since a person
 * on duty may be absent from it.
 */
const QUEM_APARECE = 'Quem está de serviço aparece quando o celular dele diz onde está.'

/** Quem está de serviço agora, posto por posto. */
export function EquipeAgora({ postos, agora }: { postos: readonly EquipeDoPosto[]; agora: number }) {
  // A post with nobody on it gets no heading of its own.
  const comGente = postos.filter(({ pessoas }) => pessoas.length)
  // The choice of message looks at postos, not comGente: posts with no people say nobody is on the
  // map, while an empty postos says there are no posts.
  if (!comGente.length)
    return (
      <Vazio
        titulo={postos.length ? 'Ninguém no mapa agora' : 'Nenhum posto por aqui'}
        dica={postos.length ? QUEM_APARECE : 'Os postos aparecem aqui quando a empresa os cadastra.'}
      />
    )
  return (
    <section aria-label="De serviço agora" className="cartao flex flex-col gap-4">
      {comGente.map(({ id, nome, pessoas }) => (
        <div key={id}>
          <h3 className="mb-1 text-sm font-semibold text-slate-900">{nome}</h3>
          <ul className="divide-y divide-slate-100">
            {pessoas.map(pessoa => {
              // The age is shown as it is even when the dot ignores it. Someone at the post whose
              // phone was last heard 40 minutes ago has a green dot next to "há 40 min".
              const minutos = minutosSemNoticia(pessoa, agora)
              // An empty text means the place is unknown, and then no label is drawn.
              const lugar = textoDoLugar(pessoa)
              return (
                <li key={pessoa.chave} className="flex flex-wrap items-center gap-x-3 gap-y-1 py-2 text-sm">
                  <span
                    aria-hidden
                    className="size-2.5 shrink-0 rounded-full"
                    style={{ backgroundColor: corDaPessoa(pessoa, agora) }}
                  />
                  <span className="min-w-0 flex-1 font-medium text-slate-900">{pessoa.nome}</span>
                  <span className="text-slate-600 tabular-nums">há {minutos} min</span>
                  <span className="flex w-full flex-wrap gap-x-2 gap-y-1 pl-5.5 text-xs">
                    {pessoa.papel && (
                      <span className="rounded-full bg-marca-50 px-2 py-0.5 font-medium text-marca-800">
                        {pessoa.papel}
                      </span>
                    )}
                    {lugar && (
                      <span
                        className={juntarClasses(
                          'rounded-full px-2 py-0.5 font-medium',
                          pessoa.noPosto ? 'bg-emerald-50 text-emerald-800' : 'bg-amber-50 text-amber-900',
                        )}
                      >
                        {lugar}
                      </span>
                    )}
                  </span>
                </li>
              )
            })}
          </ul>
        </div>
      ))}
      <p className="text-sm text-slate-600">{QUEM_APARECE}</p>
    </section>
  )
}
