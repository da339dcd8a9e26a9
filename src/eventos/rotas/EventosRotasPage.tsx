/*
 * Shows the supervisors' night routes as cards, sorted by name, and opens one window for both
 * creating and editing. Routes and houses come from collections and people from useEquipe; the
 * page writes nothing itself and hands houses, people and the chosen route to JanelaDaRota. A
 * single state value decides whether that window is open and for which route. The buttons to add
 * and edit, and the window's option to delete, each depend on the user's rights.
 */
import { Plus } from 'lucide-react'
import { useState } from 'react'
import { useEquipe } from '@/cadastro/clientes/useEquipe'
import { DIAS_DA_SEMANA_CURTOS, diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { cuidaDaOperacao } from '../direitos'
import type { RotaDaNoite } from '../tipos'
import { JanelaDaRota } from './JanelaDaRota'

/**
 * Tells when a route runs: weekdays take priority, and the single date is used only when the list
 * is missing or empty.
 */
const quando = ({ diasSemana, data }: RotaDaNoite): string => {
  if (!diasSemana?.length) return diaBr(data)
  // Each weekday number is an index into the short names, so the numbering must match that array.
  // All seven days collapse into "toda noite".
  return diasSemana.length === 7 ? 'toda noite' : diasSemana.map(dia => DIAS_DA_SEMANA_CURTOS[dia]).join(', ')
}

/**
 * The empty notice waits until loading has ended without an error, so a failed read is not shown
 * as having no routes. On each card, stops are numbered by their position in paradas, and a
 * minimum stay of zero or an empty task list is left out of the footer.
 */
export function EventosRotasPage() {
  const { ator } = useAuth()
  // The list is copied by toSorted before it is put in order, so the collection's own array is not
  // rearranged during rendering.
  const { data: rotas, carregando, erro } = useCollection('eventos_rotas')
  const { data: casas } = useCollection('eventos_locais')
  const pessoas = useEquipe()
  /** O id da rota aberta, ou "nova". */
  const [aberta, setAberta] = useState<string | null>(null)
  // Checks one action at a time, so someone may be able to edit without being able to add or
  // delete. JanelaDaRota receives only the answer about deleting.
  const pode = (acao: string) => cuidaDaOperacao(ator, acao)

  return (
    <Pagina>
      <TituloDaPagina
        acoes={
          pode('inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setAberta('nova')}>
              Nova rota
            </Botao>
          )
        }
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as rotas')} />}
      {carregando && <Esqueleto linhas={4} altura="h-20" />}
      {!carregando && !erro && !rotas.length && (
        <Vazio
          titulo="Nenhuma rota ainda."
          dica="Diga por que casas o supervisor passa na noite, e o que confere em cada uma."
        />
      )}
      <ul className="grid gap-3 pb-3 lg:grid-cols-2">
        {rotas
          .toSorted((a, b) => compararTexto(a.nome, b.nome))
          .map(rota => {
            // The fallback also goes into the edit button's label, so a screen reader always has a
            // name to read. Sorting uses the stored name, not this one.
            const nome = rota.nome || 'Rota da noite'
            return (
              <li key={rota.id} className="cartao flex flex-col gap-2">
                <div className="flex flex-wrap items-baseline gap-x-3">
                  <h3 className="min-w-0 flex-1 font-medium text-slate-900">{nome}</h3>
                  <p className="text-sm text-slate-600">
                    {quando(rota)}
                    {rota.horaInicio && ` às ${rota.horaInicio}`}
                  </p>
                </div>
                <p className="text-sm text-slate-600">{rota.supervisorNome || 'sem supervisor'}</p>
                <ol className="text-sm text-slate-700">
                  {rota.paradas.map(({ localId, localNome, horaPrevista }, i) => (
                    <li key={localId}>
                      {i + 1}. {localNome}
                      {horaPrevista && <span className="text-slate-500"> às {horaPrevista}</span>}
                    </li>
                  ))}
                </ol>
                <div className="mt-auto flex items-center gap-2">
                  <p className="mr-auto text-sm text-slate-500">
                    {[
                      rota.permanenciaMinMin && `ao menos ${rota.permanenciaMinMin} min em cada casa`,
                      rota.obrigacoes?.length > 0 && quantidadeComNome(rota.obrigacoes.length, 'tarefa', 'tarefas'),
                    ]
                      .filter(Boolean)
                      .join(' · ')}
                  </p>
                  {pode('editar') && (
                    <Botao variante="escritorio" aria-label={`Editar ${nome}`} onClick={() => setAberta(rota.id)}>
                      Editar
                    </Botao>
                  )}
                </div>
              </li>
            )
          })}
      </ul>
      {aberta && (
        <JanelaDaRota
          rota={rotas.find(r => r.id === aberta) ?? null}
          casas={casas}
          pessoas={pessoas}
          podeExcluir={pode('excluir')}
          aoFechar={() => setAberta(null)}
        />
      )}
    </Pagina>
  )
}
