/*
 * Shows the inventory counts either as a list or as one opened count, depending on whether a
 * record id is open. The list joins two reads, the open counts and those of the chosen period, and
 * filters the result in memory. Opening a row, or creating a count in the dialog, passes an id to
 * `abrir`, and the opened count is then read by that id. While its state is 'aberta' it goes to
 * the counting screen; in any other state it goes to the closed view, which can also bring up an
 * adjustment document.
 */
import { Plus } from 'lucide-react'
import { useMemo, useState } from 'react'
import { estadoDasLeituras, porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido, usePeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { useContagensAbertas, useContagensDoPeriodo } from '../dados/leiturasDoAlmox'
import { dataHoraDoAlmox } from '../itens/textosDoItem'
import { DetalheDoDocumento } from '../movimentar/DetalheDoDocumento'
import type { PropsDaAbaDoAlmox } from '../pagina/abas'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import type { ContagemDoAlmoxarifado, LocalDoAlmoxarifado } from '../tiposDoMaterial'
import { ContagemEncerrada } from './ContagemEncerrada'
import { progressoDaContagem, rotulosDaContagem, seloDaContagem } from './contagens'
import { NovaContagem } from './NovaContagem'
import { TelaDaContagem } from './TelaDaContagem'

const NESTA_ABA = { aba: 'inventario' }
const SEM_FILTRO = { estado: '', localId: '' }

export function AbaInventario({ cadastro }: PropsDaAbaDoAlmox) {
  // The `key` on ContagemAberta ties its state to one count: moving straight from one id to
  // another remounts it, so an adjustment document opened for the first does not stay open over
  // the second.
  const { aberto, abrir, voltar } = useRegistroAberto('cont', NESTA_ABA)
  return aberto ? (
    <ContagemAberta key={aberto} id={aberto} cadastro={cadastro} aoVoltar={voltar} />
  ) : (
    <ListaDeContagens cadastro={cadastro} aoAbrir={abrir} />
  )
}

interface PropsDaContagem extends Pick<PropsDaAbaDoAlmox, 'cadastro'> {
  id: string
  aoVoltar: () => void
}

function ContagemAberta({ id, cadastro, aoVoltar }: PropsDaContagem) {
  // What is left of the read goes whole into `leitura`, because `porQueNaoAparece` builds its
  // explanation from it when there is no count to show.
  const { data: contagem, carregando, ...leitura } = useDoc('almox_contagens', id)
  const [documento, setDocumento] = useState('')
  // Data is tested before loading, so a count already on screen stays there during a new read.
  // Without data, loading gives the skeleton, and a finished read gives the reason with a way back
  // to the list.
  if (!contagem)
    return carregando ? (
      <Esqueleto linhas={8} altura="h-16" />
    ) : (
      <Aviso
        papel="alert"
        acoes={
          <Botao variante="escritorio" onClick={aoVoltar}>
            Ver as contagens
          </Botao>
        }
      >
        {porQueNaoAparece(leitura, 'esta contagem')}
      </Aviso>
    )
  // Sem os custos lidos, o relatório das diferenças sairia sem valor nenhum.
  if (cadastro.carregando) return <Esqueleto linhas={8} altura="h-16" />
  // Both branches get the same count, so when a read brings a new state the screen changes by
  // itself: once 'aberta' becomes 'concluida', the next render shows the closed view without any
  // navigation.
  if (contagem.estado === 'aberta')
    return <TelaDaContagem contagem={contagem} cadastro={cadastro} aoVoltar={aoVoltar} />
  // `documento` holds the id of the adjustment being viewed, and the empty string means none. The
  // detail is rendered next to the count, so closing it leaves the count where it was.
  return (
    <>
      <ContagemEncerrada contagem={contagem} cadastro={cadastro} aoVoltar={aoVoltar} aoAbrirDocumento={setDocumento} />
      {documento && <DetalheDoDocumento id={documento} cadastro={cadastro} aoFechar={() => setDocumento('')} />}
    </>
  )
}

/**
 * A function rather than a constant because the warehouse column needs the registered places to
 * turn `localId` into a name.
 */
const colunas = (locais: readonly LocalDoAlmoxarifado[]): Coluna<ContagemDoAlmoxarifado>[] => [
  {
    key: 'numero',
    header: 'Contagem',
    cede: { peso: 1, minimoPx: 140 },
    render: ({ numero, escopo }) => <ComApoio apoio={[escopo]}>{numero}</ComApoio>,
  },
  {
    key: 'estado',
    header: 'Estado',
    render: contagem => <Selo tom={seloDaContagem(contagem).tom}>{seloDaContagem(contagem).rotulo}</Selo>,
  },
  { key: 'local', header: 'Almoxarifado', render: ({ localId }) => nomeDoAlmoxarifado(localId, locais) },
  {
    key: 'progresso',
    header: 'Contadas',
    align: 'right',
    // Progress is worked out from the lines at render time: 12 counted lines out of 40 read "12 de
    // 40".
    render({ linhas }) {
      const { contadas, total } = progressoDaContagem(linhas)
      return `${contadas} de ${total}`
    },
  },
  {
    key: 'aberta',
    header: 'Aberta',
    sortable: true,
    // Sorting uses the raw `quando`, not the formatted text of the cell, whose alphabetical order
    // need not follow time.
    accessor: ({ quando }) => quando,
    render: ({ quando, abertaPor }) => <ComApoio apoio={[abertaPor?.nome]}>{dataHoraDoAlmox(quando)}</ComApoio>,
  },
  {
    key: 'ajustes',
    header: 'Ajustes',
    // Without adjustments the list defaults to empty, the join gives an empty string and the dash
    // takes its place. Two adjustments appear as their numbers separated by a comma.
    render: ({ ajustes = [] }) => ajustes.map(({ numero }) => numero).join(', ') || '—',
  },
]

interface PropsDaLista extends Pick<PropsDaAbaDoAlmox, 'cadastro'> {
  aoAbrir: (contagemId: string) => void
}

function ListaDeContagens({ cadastro, aoAbrir }: PropsDaLista) {
  const { ator } = useAuth()
  const [periodo, setPeriodo] = usePeriodoRapido(90)
  const [filtro, filtrar] = useFiltrosDaTela(SEM_FILTRO)
  // Controls whether the creation dialog is mounted; since closing unmounts it, each new count
  // starts from the default choices.
  const [criando, setCriando] = useState(false)
  const abertas = useContagensAbertas()
  // This read may bring counts that are still open and so also come from `abertas`. The merge
  // below drops the open ones from this side, which keeps one row per count and the row ids
  // unique.
  const doPeriodo = useContagensDoPeriodo(periodo)
  // Both reads are judged together: an error in either replaces the table, and the skeleton shows
  // while they load, so half a list is not taken for the whole.
  const { erro, carregando } = estadoDasLeituras(abertas, doPeriodo)
  // Uma contagem esquecida aberta aparece em qualquer período.
  const todas = useMemo(
    () => [...abertas.data, ...doPeriodo.data.filter(({ estado }) => estado !== 'aberta')],
    [abertas.data, doPeriodo.data],
  )
  // An empty filter value lets everything through, and the two filters add up: with estado
  // 'aberta' and no place chosen, open counts of all places remain. `todas` stays unfiltered
  // because its length gives the total and chooses the empty message.
  const visiveis = todas.filter(
    ({ estado, localId }) =>
      (!filtro.estado || estado === filtro.estado) && (!filtro.localId || localId === filtro.localId),
  )
  // Without a signed-in actor the answer is false. It governs the button that creates a count; the
  // list itself does not depend on it.
  const podeContar = !!ator && atorPode(ator, 'almoxEntregar')

  return (
    <>
      <FiltrosDaLista
        periodo={<PeriodoRapido valor={periodo} aoMudar={setPeriodo} />}
        filtros={[
          {
            rotulo: 'Estado',
            valor: filtro.estado,
            opcoes: rotulosDaContagem,
            ordenar: false,
            aoMudar: estado => filtrar({ estado }),
          },
          {
            rotulo: 'Almoxarifado',
            valor: filtro.localId,
            opcoes: cadastro.locais,
            aoMudar: localId => filtrar({ localId }),
          },
        ]}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        mostrando={visiveis.length}
        total={todas.length}
        nomeDoItem={['contagem', 'contagens']}
        acoes={
          podeContar && (
            <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setCriando(true)}>
              Nova contagem
            </Botao>
          )
        }
      />
      {erro ? (
        <ErroComTentar mensagem={`Não consegui ler as contagens: ${erro}`} />
      ) : carregando ? (
        <Esqueleto linhas={6} altura="h-12" />
      ) : (
        <DataTable
          noEndereco
          columns={colunas(cadastro.locais)}
          data={visiveis}
          getRowId={({ id }) => id}
          aoAbrir={({ id }) => aoAbrir(id)}
          emptyMessage={
            todas.length
              ? 'Nenhuma contagem com estes filtros.'
              : 'Ninguém contou neste período. Uma contagem compara a prateleira com o sistema e acerta o saldo.'
          }
        />
      )}
      {criando && <NovaContagem cadastro={cadastro} aoFechar={() => setCriando(false)} aoAbrir={aoAbrir} />}
    </>
  )
}
