/*
 * Reads the irregularities recorded during one execution of a round and lists them from oldest to
 * newest, each with its place, guard and photos.
 */
import { onde } from '@nuvem/cliente/banco'
import { horaDoInstante } from '@/data/calendario/fuso'
import { diaEMes } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { mensagemDeErro } from '@/sessao/erros/frases'

/** O que o vigilante achou fora do lugar numa volta, com as fotos. */
export function AlteracoesDaVolta({ execucaoId }: { execucaoId: string }) {
  // The list below uses data with no guard, so it relies on an array being there while loading and
  // after an error too. The error, the skeleton and the items are independent of each other and
  // can share the screen.
  const { data, carregando, erro } = useCollection('rondas_alteracoes', onde('execucaoId', '==', execucaoId))
  // toSorted works on a copy, so the array that came from the hook keeps its order. In the small
  // line, filter(Boolean) drops a missing point or guard name before joining: without a point it
  // reads date and time · guard, with no empty separator.
  return (
    <section className="flex flex-col gap-3">
      <h3 className="text-sm font-semibold text-slate-900">Alterações</h3>
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as alterações desta ronda')} />}
      {carregando && <Esqueleto linhas={1} altura="h-16" />}
      <ul className="flex flex-col gap-3">
        {data
          .toSorted((a, b) => (a.em < b.em ? -1 : 1))
          .map(({ id, categoria, descricao, em, pontoNome, guardaNome, fotos }) => (
            <li key={id} className="rounded-lg border border-slate-200 p-3">
              <p className="text-sm font-medium text-slate-900">{categoria}</p>
              <p className="text-sm whitespace-pre-line text-slate-700">{descricao}</p>
              <p className="text-xs text-slate-600">
                {[`${diaEMes(em)} ${horaDoInstante(em)}`, pontoNome && `perto de ${pontoNome}`, guardaNome]
                  .filter(Boolean)
                  .join(' · ')}
              </p>
              {fotos.length > 0 && (
                <div className="mt-2 grid gap-2 sm:grid-cols-3">
                  {fotos.map((foto, i) => (
                    <img key={foto} src={foto} alt={`${categoria}, foto ${i + 1}`} className="w-full rounded-lg" />
                  ))}
                </div>
              )}
            </li>
          ))}
      </ul>
    </section>
  )
}
