/*
 * Shows the candidates as a filterable list of rows to tick, with a button that ticks or unticks
 * whatever the filters leave visible. Filters are local state, but the chosen ids belong to the
 * caller: a tick builds a new set and hands it to escolher, and the rows follow when escolhidos
 * comes back changed. Narrowing the list never drops an id already chosen.
 */
import { useMemo, useState } from 'react'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { ListaLonga } from '@/data/ui/listas/ListaLonga'
import { opcoesDosValores } from '@/data/ui/listas/opcoes'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import type { CandidatoDaEmissao } from './candidatosDoAlvo'
import {
  type AlvoComLista,
  detalheDoAlvo,
  type FiltrosDosAlvos,
  filtrosAoAbrir,
  procurarAlvos,
  RECORTES_DOS_ALVOS,
  SEM_FILTROS,
  situacaoEmUso,
} from './procurarAlvos'

interface Props {
  alvo: AlvoComLista
  candidatos: readonly CandidatoDaEmissao[]
  escolhidos: ReadonlySet<string>
  escolher: (ids: ReadonlySet<string>) => void
  /** A empresa do modelo, se ele tem uma. */
  quemAssina: string | undefined
}

/**
 * Singular and plural for the counter. An alvo admitted by AlvoComLista needs a pair here, or
 * NOMES[alvo] stops compiling.
 */
const NOMES = {
  colaborador: ['pessoa', 'pessoas'],
  cliente: ['cliente', 'clientes'],
  posto: ['posto', 'postos'],
  contrato: ['contrato', 'contratos'],
} as const

export function EscolhaDosAlvos({ alvo, candidatos, escolhidos, escolher, quemAssina }: Props) {
  // Computed on the first render only. Later changes to candidatos or quemAssina leave the filters
  // as the user has them until the component is mounted again.
  const [filtros, setFiltros] = useState(() => filtrosAoAbrir(candidatos, quemAssina))
  const mudar = (mudanca: Partial<FiltrosDosAlvos>) => setFiltros(antes => ({ ...antes, ...mudanca }))
  // Built from all the candidates, not the visible ones, so picking a value in one filter does not
  // empty the choices of the others.
  const opcoes = useMemo(
    () =>
      RECORTES_DOS_ALVOS.map(([campo, rotulo]) => ({
        campo,
        rotulo,
        opcoes: opcoesDosValores(candidatos, c => c[campo]),
      })),
    [candidatos],
  )
  const visiveis = useMemo(() => procurarAlvos(alvo, candidatos, filtros), [alvo, candidatos, filtros])
  // Starts from a copy of the whole choice, so ids hidden by the filters stay chosen and the
  // caller's set is not mutated. Repeating an id does no harm in either direction.
  const marcar = (ids: readonly string[], marcado: boolean) => {
    const novos = new Set(escolhidos)
    for (const id of ids) {
      if (marcado) novos.add(id)
      else novos.delete(id)
    }
    escolher(novos)
  }
  // every() is true for an empty list; without the length test the button would offer to untick
  // when nothing is visible.
  const todosMarcados = visiveis.length > 0 && visiveis.every(({ id }) => escolhidos.has(id))
  return (
    <div data-sem-aviso className="flex flex-col gap-2">
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={filtros.busca} aoMudar={busca => mudar({ busca })} placeholder="Buscar" />}
        filtros={opcoes.map(({ campo, ...filtro }) => ({
          ...filtro,
          valor: campo === 'situacao' ? situacaoEmUso(alvo, filtros) : filtros[campo],
          aoMudar: valor => mudar({ [campo]: valor }),
        }))}
        mostrando={visiveis.length}
        total={candidatos.length}
        nomeDoItem={NOMES[alvo]}
        aoLimpar={() => setFiltros({ ...SEM_FILTROS, situacao: '' })}
      >
        <Botao
          variante="secundario"
          disabled={!visiveis.length}
          onClick={() =>
            marcar(
              visiveis.map(({ id }) => id),
              !todosMarcados,
            )
          }
        >
          {todosMarcados ? 'Desmarcar estes' : 'Marcar estes'}
        </Botao>
      </FiltrosDaLista>
      <div className="max-h-72 overflow-y-auto rounded-lg border border-slate-200 px-3">
        <ListaLonga itens={visiveis} idDe={({ id }) => id} alturaDoItem={52}>
          {candidato => (
            <LinhaDeMarcar
              checked={escolhidos.has(candidato.id)}
              aoMudar={marcado => marcar([candidato.id], marcado)}
              detalhe={detalheDoAlvo(alvo, candidato)}
            >
              {candidato.nome}
            </LinhaDeMarcar>
          )}
        </ListaLonga>
        {visiveis.length === 0 && <MensagemVazia message="Ninguém com estes filtros." />}
      </div>
    </div>
  )
}
