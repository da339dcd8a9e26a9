/*
 * Draws the filter bar of the invoice list and turns each choice into a call to `mudar`, which
 * writes it to the address. The filters come back through `lista` on the next render, so nothing
 * chosen is kept in state here. Option lists are built from the loaded data and shared by the
 * selectors and by the chips, which need them to turn ids into names. Saved views store the
 * filters as query text: the writer used for the address produces it, and the matching reader
 * restores it when a view is applied.
 */
import { useMemo } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { chavesDe } from '@/data/empresa/chavesDe'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import type { Filtro, OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { useCentrosDeCusto } from '@/financeiro/plano/useCentrosDeCusto'
import { usePlanoDeContas } from '@/financeiro/plano/usePlanoDeContas'
import { ROTULOS_DA_SITUACAO, type SituacaoMostrada } from '../../fatura/situacaoDaFatura'
import { Chips } from '../Chips'
import { cobradoresDisponiveis } from '../carteiraPorCobrador'
import {
  chipsDosFiltros,
  type FiltroDeCadastro,
  gravarFiltrosNaUrl,
  lerFiltrosDaUrl,
  SEM_CATEGORIA,
  SEM_FILTROS,
  tirarChip,
} from '../filtrosDaCentral'
import { ATALHOS_DA_CENTRAL, periodoDoAtalhoDaCentral } from '../periodoDaCentral'
import type { Central } from '../useCentral'
import { MaisFiltros, outrosFiltros } from './MaisFiltros'
import { MenuDasVisoes } from './MenuDasVisoes'
import type { Lista } from './useListaDeFaturas'
import { useVisoes } from './useVisoes'

// A contestação tem o seu próprio filtro: a contestada continua emitida ou vencida.
const { contestada: _, ...SITUACOES } = ROTULOS_DA_SITUACAO

/**
 * Builds the options of the filters that point to a record. It is memoised because the selectors
 * depend on these arrays, and new ones at each key would rebuild them all.
 */
function useOpcoes({ faturas, contratos, clientes, nomes }: Central, postos: Lista['postos']) {
  const { centros } = useCentrosDeCusto()
  const { nomeDaCategoria } = usePlanoDeContas()
  return useMemo(() => {
    // Only categories in use by some invoice are offered. The empty array makes `flatMap` skip
    // invoices without one, and the set removes repeats: a, none, a, b gives a and b.
    const categorias = new Set(faturas.flatMap(({ categoriaId }) => categoriaId || []))
    return {
      cliente: clientes,
      contrato: contratos.map(({ id, numero, clienteId }) => ({
        id,
        nome: `${numero} · ${nomes.cliente(clienteId) ?? '—'}`,
      })),
      posto: postos,
      centro: centros,
      cobrador: [
        { id: 'meus', nome: 'Meus clientes' },
        { id: 'sem', nome: 'Sem cobrador' },
        ...cobradoresDisponiveis({ clientes }).map(({ uid, nome }) => ({ id: uid, nome })),
      ],
      categoria: [
        { id: SEM_CATEGORIA, nome: 'Sem categoria' },
        ...[...categorias].map(id => ({ id, nome: nomeDaCategoria(id) })),
      ],
    }
  }, [faturas, contratos, clientes, nomes, postos, centros, nomeDaCategoria])
}

/** Continuam os mesmos enquanto se digita na busca, para não se desenharem de novo a cada tecla. */
function useSeletores({ filtros, mudar }: Lista, clientes: readonly OpcaoDeFiltro[], hoje: Dia) {
  return useMemo((): Filtro[] => {
    // The address keeps dates and not the shortcut, so the shortcut is recovered by comparing its
    // dates with those of the filter. When none matches but a date is set, the selector shows
    // "Outro período" in place of "Qualquer".
    const periodoDe = (atalho: string) => periodoDoAtalhoDaCentral(atalho, hoje)
    const atalho = chavesDe(ATALHOS_DA_CENTRAL).find(
      um => periodoDe(um).de === filtros.de && periodoDe(um).ate === filtros.ate,
    )

    return [
      {
        rotulo: 'Cliente',
        valor: filtros.cliente,
        opcoes: clientes,
        aoMudar: cliente => mudar({ cliente }),
      },
      {
        rotulo: 'Situação',
        todos: 'Todas',
        ordenar: false,
        valor: filtros.situacoes.at(-1) ?? '',
        opcoes: SITUACOES,
        // Choices add up although the selector shows only the last one. With A chosen, picking B
        // filters by both and shows B; the empty choice clears them all.
        aoMudar: id => mudar({ situacoes: id ? [...filtros.situacoes, id as SituacaoMostrada] : [] }),
      },
      {
        rotulo: 'Período',
        todos: !atalho && (filtros.de || filtros.ate) ? 'Outro período' : 'Qualquer',
        ordenar: false,
        valor: atalho ?? '',
        opcoes: ATALHOS_DA_CENTRAL,
        // Only the resulting dates are written. They are worked out from `hoje`, the same base
        // used above to recognise the shortcut again.
        aoMudar: id => mudar(periodoDe(id)),
      },
    ]
  }, [filtros, mudar, clientes, hoje])
}

/**
 * Keeps two versions of the filters apart: `lista.filtros`, as in the address, for what is
 * memoised, and the local copy with the typed search for chips and saved views.
 */
export function FiltrosDasFaturas({ central, lista }: { central: Central; lista: Lista }) {
  const { busca, mudar } = lista
  // Puts the text being typed in place of the address search, so a view saved right after typing
  // does not lose the last keys.
  const filtros = { ...lista.filtros, q: busca }
  const { visoes, salvar, apagar } = useVisoes(central.controles.quem.uid)
  const opcoes = useOpcoes(central, lista.postos)
  const seletores = useSeletores(lista, opcoes.cliente, central.hoje)
  // Depends on `lista.filtros` and not on the local `filtros`, which is a new object at every
  // render and would defeat the memo.
  const outros = useMemo(() => outrosFiltros({ filtros: lista.filtros, mudar, opcoes }), [lista.filtros, mudar, opcoes])
  // Gives `undefined` when the id is not among the options, as with a record that is not in the
  // loaded lists.
  const nomeEm = (campo: FiltroDeCadastro) => (id: string) => opcoes[campo].find(opcao => opcao.id === id)?.nome
  const chips = chipsDosFiltros(filtros, {
    ...central.nomes,
    posto: nomeEm('posto'),
    centro: nomeEm('centro'),
    cobrador: nomeEm('cobrador'),
    categoria: nomeEm('categoria'),
  })

  return (
    <div className="flex flex-col gap-2.5">
      <FiltrosDaLista
        busca={<CaixaDeBusca valor={busca} aoMudar={lista.digitar} placeholder="Número, cliente, CNPJ ou descrição" />}
        filtros={[...seletores, ...outros]}
        mostrando={lista.visiveis.length}
        total={central.faturas.length}
        nomeDoItem={['fatura', 'faturas']}
        extraAtivo={chips.length > 0}
        aoLimpar={() => mudar(SEM_FILTROS)}
        mais={<MaisFiltros filtros={filtros} mudar={mudar} />}
        maisEmUso={filtros.origens.length > 0 || filtros.valorMin !== null || filtros.valorMax !== null}
      >
        <MenuDasVisoes
          visoes={visoes}
          aoApagar={apagar}
          aoAplicar={visao => mudar(lerFiltrosDaUrl(new URLSearchParams(visao.filtros)))}
          aoSalvar={nome => salvar({ nome, filtros: gravarFiltrosNaUrl(filtros).toString() })}
        />
      </FiltrosDaLista>
      <Chips chips={chips} aoTirar={chave => mudar(tirarChip(filtros, chave))} />
    </div>
  )
}
