/*
 * Lists the catalogue's municipalities with a search box and adds new ones, either from the table
 * selector or from shortcuts for cities already used by companies, posts and clients. Both ways of
 * adding end in acrescentar, which resolves the IBGE code before touching the draft. The visible
 * rows come from filtering, then sorting, then cutting the list. Search text, expansion and the
 * opening order are local state, while the municipalities themselves live in edicao.
 */
import { useMemo, useState } from 'react'
import { postoAtivo } from '@/cadastro/organizacao/situacaoDoPosto'
import { useCollection } from '@/data/leituras/ganchos'
import { SelecaoDaTabela } from '@/data/tabelas/SelecaoDaTabela'
import { normalizarTexto } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { Botao } from '@/data/ui/pagina/Botao'
import { MensagemVazia } from '@/data/ui/pagina/Vazio'
import { cidadesDaCasa, type ProcurarCidade, useProcuraDeCidades } from '../cidades'
import { municipioComUf, municipioPorIbge } from '../municipios'
import type { ComEdicao } from './campos'
import { LinhaDoMunicipio } from './LinhaDoMunicipio'

/**
 * Caps both the shortcuts and the rows. With 12 matches, 8 rows appear and a button offers all 12;
 * the shortcuts have no such button, but each city added leaves the list and makes room for the
 * next.
 */
const A_VISTA = 8

function useCidadesDaCasa(procurar: ProcurarCidade) {
  const [empresas, postos, clientes] = [useCollection('empresas'), useCollection('postos'), useCollection('clientes')]
  return useMemo(() => {
    // A company counts as active unless ativo is exactly false, so records without the field are
    // kept. Clients likewise drop out only with the status 'Inativo'.
    const emUso = {
      empresas: empresas.data.filter(({ ativo }) => ativo !== false),
      postos: postos.data.filter(postoAtivo),
      clientes: clientes.data.filter(({ status }) => status !== 'Inativo'),
    }
    return cidadesDaCasa(emUso, procurar)
  }, [empresas.data, postos.data, clientes.data, procurar])
}

export function Municipios({ edicao }: ComEdicao) {
  const { config } = edicao
  const procurar = useProcuraDeCidades()
  const daCasa = useCidadesDaCasa(procurar)
  // Cities already in the catalogue are left out, and someone who can't edit gets no shortcuts at
  // all.
  const faltam = edicao.podeEditar ? daCasa.filter(({ ibge }) => !municipioPorIbge(config, ibge)) : []
  const [busca, setBusca] = useState('')
  // Nothing here sets it back to false, so the full list stays open across later searches.
  const [todos, setTodos] = useState(false)
  // Decidido ao abrir: a linha não muda de lugar enquanto se digita a alíquota dela.
  const [semAliquota] = useState(() => new Set(config.municipios.flatMap(um => (um.issPct === null ? um.ibge : []))))
  // The filter returns a new array, so sorting does not reorder config.municipios. Rows that had
  // no rate at opening go last, and the stable sort keeps the rest in catalogue order: A without a
  // rate, B and C with one, gives B, C, A.
  const achados = config.municipios
    .filter(um => normalizarTexto(`${municipioComUf(um)} ${um.ibge}`).includes(normalizarTexto(busca)))
    .sort((a, b) => Number(semAliquota.has(a.ibge)) - Number(semAliquota.has(b.ibge)))

  function acrescentar(ibge: string) {
    const cidade = procurar({ ibge })
    if (!cidade) return
    // A municipality already listed is not added twice; searching for its code brings the existing
    // row into view instead.
    if (municipioPorIbge(config, ibge)) return setBusca(ibge)
    // The new entry goes first and is not in semAliquota, so it shows at the top even with a null
    // rate.
    edicao.mudar({ municipios: [{ ...cidade, issPct: null, prazoCancelamentoDias: null }, ...config.municipios] })
    // A search left in place could hide the row just added.
    setBusca('')
  }

  return (
    <>
      <div className="mb-3 flex flex-wrap items-end justify-between gap-3">
        <CaixaDeBusca valor={busca} aoMudar={setBusca} placeholder="Buscar município…" className="w-72 max-w-full" />
        {edicao.podeEditar && (
          <CampoForm label="Acrescentar à tabela" className="w-72 max-w-full">
            <SelecaoDaTabela id="novo-municipio-fiscal" tabela="municipios" valor="" aoMudar={acrescentar} />
          </CampoForm>
        )}
      </div>
      {faltam.length > 0 && (
        <div className="mb-3 flex flex-wrap gap-2">
          {faltam.slice(0, A_VISTA).map(({ ibge, nome, uf }) => (
            <Botao key={ibge} variante="escritorio" onClick={() => acrescentar(ibge)}>
              {`Acrescentar ${nome} — ${uf}`}
            </Botao>
          ))}
        </div>
      )}
      <ul className="divide-y divide-slate-200 border-t border-slate-200">
        {achados.slice(0, todos ? undefined : A_VISTA).map(municipio => (
          <LinhaDoMunicipio key={municipio.ibge} edicao={edicao} municipio={municipio} />
        ))}
      </ul>
      {!achados.length && (
        <MensagemVazia
          message={busca ? 'Nenhum município com essa busca.' : 'Nenhum município aqui. Acrescente os que têm posto.'}
          aoLimpar={busca ? () => setBusca('') : undefined}
        />
      )}
      {!todos && achados.length > A_VISTA && (
        <Botao variante="fantasma" onClick={() => setTodos(true)}>
          Mostrar os {achados.length} municípios
        </Botao>
      )}
    </>
  )
}
