/*
 * Assigns a code, a place or a cost centre, to each work post, one by one or to every post
 * matching the filters. The map of codes belongs to the parent: rows and the bulk button only
 * report the changed entries, and the updated map comes back as a prop. Search, client and
 * situation filters live here, as does the code waiting to be applied in bulk.
 */
import { useMemo, useState } from 'react'
import { comInicialMaiuscula } from '@/data/texto/basico'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { buscarEOrdenar } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { Botao } from '@/data/ui/pagina/Botao'
import type { CodigoPorPosto } from '../tipos'
import { normalizarCodigo } from '../valores'
import { usePostosDaLista } from './usePostosDaLista'

/**
 * Limits the rows drawn, not the reach of the bulk button.
 */
const POSTOS_A_VISTA = 15

interface PropsDaEscolha {
  rotulo: string
  /** O que diz a opção vazia. */
  semCodigo: string
  codigos: readonly string[]
  valor: string | null | undefined
  /**
   * null means no code; the empty string of the select never gets out.
   */
  aoMudar: (codigo: string | null) => void
}

export function EscolhaDoCodigo({ rotulo, semCodigo, codigos, valor, aoMudar }: PropsDaEscolha) {
  // Normalised before being compared with the list, so a difference in form alone does not make a
  // known code look unlisted.
  const codigo = normalizarCodigo(valor)
  return (
    <Selecao
      aria-label={rotulo}
      value={codigo}
      aoEscolher={valor => aoMudar(valor || null)}
      className="sm:w-60"
      vazio={semCodigo}
      opcoes={codigos}
    >
      {codigo && !codigos.includes(codigo) && <option value={codigo}>{codigo} (não está na lista)</option>}
    </Selecao>
  )
}

interface Props extends Pick<PropsDaEscolha, 'semCodigo' | 'codigos'> {
  tipo: 'local' | 'centro de custo'
  mapa?: CodigoPorPosto
  /**
   * Receives just the changed posts, not the whole map: one row sends one entry, with null where
   * the code was removed.
   */
  aoMudar: (mudados: CodigoPorPosto) => void
}

export function ListaPorPosto({ tipo, mapa, aoMudar, ...escolha }: Props) {
  const todos = usePostosDaLista()
  const [busca, setBusca] = useState('')
  const [clienteId, setClienteId] = useState('')
  const [situacao, setSituacao] = useState('')
  // null is a real choice here: applying it clears the code of every filtered post.
  const [paraTodos, setParaTodos] = useState<string | null>(null)
  // A deactivated post stays while it still has a code, so that the code can be seen and removed;
  // once cleared, the post leaves the list.
  const postos = useMemo(() => todos.filter(({ id, ativo }) => ativo || mapa?.[id]), [todos, mapa])
  // The situation test compares two booleans. With 'sem', the right side is false, so only posts
  // without a code pass; with 'com', only those that have one. An empty filter lets everything
  // through.
  const filtrados = useMemo(
    () =>
      buscarEOrdenar(
        postos.filter(
          posto =>
            (!clienteId || posto.clienteId === clienteId) && (!situacao || !!mapa?.[posto.id] === (situacao === 'com')),
        ),
        busca,
        ({ nome }) => nome,
        { extraDe: ({ cliente }) => cliente },
      ),
    [postos, mapa, busca, clienteId, situacao],
  )
  // The Map leaves one option per client however many posts it has. It is built from postos, not
  // from the filtered list, so picking a client does not make the others disappear from the
  // filter.
  const clientes = new Map(postos.flatMap(posto => (posto.cliente ? [[posto.clienteId, posto.cliente] as const] : [])))
  const situacoes = [
    { id: 'sem', nome: `Sem ${tipo}` },
    { id: 'com', nome: `Com ${tipo}` },
  ]
  // Applying covers the whole filtered set: with 40 posts matching, 40 entries are sent although
  // only 15 rows are drawn. That is why the count sits beside the button, which is disabled when
  // nothing matches.
  return (
    <>
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar posto ou cliente…" />}
        filtros={[
          {
            rotulo: 'Cliente',
            valor: clienteId,
            aoMudar: setClienteId,
            todos: 'Todos os clientes',
            opcoes: [...clientes].map(([id, nome]) => ({ id, nome })),
          },
          {
            rotulo: 'Situação',
            valor: situacao,
            aoMudar: setSituacao,
            todos: `Com e sem ${tipo}`,
            opcoes: situacoes,
            ordenar: false,
          },
        ]}
        mostrando={filtrados.length}
        total={postos.length}
        nomeDoItem={['posto', 'postos']}
        extraAtivo={busca !== ''}
        aoLimpar={() => {
          // Resets the three filters only; the code chosen for bulk use stays as it was.
          for (const limpar of [setBusca, setClienteId, setSituacao]) limpar('')
        }}
      />
      <div className="flex flex-wrap items-center gap-2 rounded-lg bg-slate-50 p-2 text-sm text-slate-700">
        <span className="flex-1 basis-48 pl-1">Aplicar a todos os {filtrados.length} do filtro</span>
        <EscolhaDoCodigo
          {...escolha}
          rotulo={`${tipo} para todos do filtro`}
          valor={paraTodos}
          aoMudar={setParaTodos}
        />
        <Botao
          variante="secundario"
          disabled={!filtrados.length}
          onClick={() => aoMudar(Object.fromEntries(filtrados.map(({ id }) => [id, paraTodos])))}
        >
          Aplicar
        </Botao>
      </div>
      <ul className="divide-y divide-slate-100">
        {filtrados.slice(0, POSTOS_A_VISTA).map(({ id, nome, ativo, cliente }) => {
          // Read from the parent's map on each render, so a bulk change shows up in the rows with
          // no copy to keep in step.
          const codigo = normalizarCodigo(mapa?.[id])
          return (
            <li key={id} className="flex flex-wrap items-center gap-x-4 gap-y-1 py-2 text-sm">
              <div className="min-w-0 flex-1 basis-48">
                <p className="font-medium text-slate-900">
                  {nome} {!ativo && <span className="font-normal text-slate-600">(desativado)</span>}
                </p>
                <p className="text-xs text-slate-600">{cliente || 'sem cliente'}</p>
                {codigo && !escolha.codigos.includes(codigo) && (
                  <p className="text-xs text-amber-800">
                    O {tipo} {codigo} não está mais na lista acima.
                  </p>
                )}
              </div>
              <EscolhaDoCodigo
                {...escolha}
                rotulo={`${comInicialMaiuscula(tipo)} do posto ${nome}`}
                valor={codigo}
                aoMudar={novo => aoMudar({ [id]: novo })}
              />
            </li>
          )
        })}
      </ul>
      {!filtrados.length && <NotaDoFormulario>Nenhum posto neste filtro.</NotaDoFormulario>}
      {filtrados.length > POSTOS_A_VISTA && (
        <NotaDoFormulario>
          Mostrando os primeiros {POSTOS_A_VISTA} de {filtrados.length} — use a busca ou o filtro de cliente para achar
          os outros.
        </NotaDoFormulario>
      )}
    </>
  )
}
