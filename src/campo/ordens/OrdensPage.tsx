/*
 * Runs the main screen of service orders: list, indicators, filters, the form for a new order and
 * the window of models. Two live reads, active orders and recently closed ones, are merged into
 * one list; the indicators count that whole list, while the table shows what passes the filters.
 * The web address takes part too: it can ask for the new-order form or name an order to open. An
 * open order takes the place of the whole list.
 */
import { onde } from '@nuvem/cliente/banco'
import { ClipboardList } from 'lucide-react'
import { useMemo, useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { useAgora } from '@/data/calendario/useAgora'
import { juntarLeituras } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { type Indicador, Indicadores } from '@/data/ui/graficos/Indicadores'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { textoCasa } from '@/data/ui/listas/busca'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { type Opcoes, opcoesDistintas } from '@/data/ui/listas/opcoes'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { comParametros, useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { useRegistroAberto } from '@/shell/inicio/useRegistroAberto'
import { NATUREZAS } from '../plano/modelosProntos'
import { OrdemAberta } from './aberta/OrdemAberta'
import { abreOrdens, mudaOrdens } from './direitos'
import { EtiquetaDoPrazo, SeloDaOrdem } from './EtiquetaDoPrazo'
import { JanelaDaOrdem } from './formulario/JanelaDaOrdem'
import { lerOrdem } from './leituraDaOrdem'
import { JanelaDosModelos } from './modelos/JanelaDosModelos'
import {
  indicadoresDasOrdens,
  type OrdemServico,
  ordemNoFiltro,
  PRIORIDADES,
  prazoDaOrdem,
  RECORTES,
  type Recorte,
} from './ordemDeServico'

/**
 * Days of closed orders read when no period is chosen, which the filter presents as 'Em um mês'.
 */
const DIAS_DE_SEMPRE = 30
/**
 * The keys are days: the chosen one goes through `Number` and sets how far back the closed orders
 * are read.
 */
const ENCERRADAS = { 90: 'Em três meses', 365: 'Em um ano' }
/**
 * Serves both as the starting state and as what clearing the filters restores. Its keys are also
 * the names `filtro` accepts.
 */
const SEM_FILTROS = {
  busca: '',
  cliente: '',
  posto: '',
  natureza: '',
  prioridade: '',
  responsavel: '',
  recorte: 'abertas' as Recorte,
  encerradas: '',
}

/** As que estão em curso, e as encerradas de um tempo para cá: em anos, são milhares. */
function useOrdens(dias: number, hoje: number) {
  // Rounding to a whole day keeps the query the same while the clock moves. A moment 20000.6 days
  // after the epoch becomes 20000, and 30 days back gives 19970; without the rounding, each new
  // `hoje` would ask for a different range.
  const desde = Math.floor(hoje / 86_400_000) - dias
  const ativas = useCollection('ordens_servico', onde('ativa', '==', true))
  // The period counts from `atualizadoEm`, not from the opening date, so an order opened long ago
  // still comes in if that field is recent.
  const encerradas = useCollection(
    'ordens_servico',
    onde('ativa', '==', false),
    onde('atualizadoEm', '>=', new Date(desde * 86_400_000)),
  )
  // The spread and `map` create new arrays, so the in-place sort leaves the reads' own data alone.
  // Numbers compare as text, from highest to lowest: '9' would come before '10' unless they are
  // padded to the same length.
  const data = useMemo(
    () => [...ativas.data, ...encerradas.data].map(lerOrdem).sort((a, b) => b.numero.localeCompare(a.numero)),
    [ativas.data, encerradas.data],
  )
  return { data, ...juntarLeituras(ativas, encerradas) }
}

/**
 * Each id is a `Recorte`, so that a click on an indicator can be used directly as a filter value.
 * The screen passes in all the orders it has read, so a search or a client filter does not change
 * these counts.
 */
function indicadoresDe(ordens: readonly OrdemServico[], agora: number): (Indicador & { id: Recorte })[] {
  const { abertas, atrasadas, execucao, aceite, concluidas, noPrazoPct, notaMedia } = indicadoresDasOrdens(
    ordens,
    agora,
  )
  // Null leaves the part out, while zero is a real result and still shows as '0% no prazo'. With
  // 90 and 4.5, the supporting line reads '90% no prazo · nota 4,5'.
  const apoio = [
    noPrazoPct !== null && `${noPrazoPct}% no prazo`,
    notaMedia !== null && `nota ${notaMedia.toLocaleString('pt-BR')}`,
  ]
  return [
    { id: 'abertas', rotulo: RECORTES.abertas, valor: abertas },
    { id: 'atrasadas', rotulo: RECORTES.atrasadas, valor: atrasadas, tom: atrasadas ? 'grave' : undefined },
    { id: 'execucao', rotulo: RECORTES.execucao, valor: execucao },
    { id: 'aceite', rotulo: RECORTES.aceite, valor: aceite },
    { id: 'concluidas', rotulo: RECORTES.concluidas, valor: concluidas, apoio: apoio.filter(Boolean).join(' · ') },
  ]
}

/**
 * The columns are built from the current time because the deadline's value and label both depend
 * on it.
 */
const colunas = (agora: number): Coluna<OrdemServico>[] => [
  {
    key: 'titulo',
    header: 'Ordem',
    sortable: true,
    // The column's value is the number, although the cell puts the title first.
    accessor: ({ numero }) => numero,
    cede: { peso: 2, minimoPx: 220 },
    // The supporting line skips normal priority and a missing or zero recurrence, so a plain order
    // shows its number alone.
    render: ({ titulo, numero, prioridade, recorrenciaDias }) => (
      <ComApoio
        apoio={[
          [
            numero,
            prioridade !== 'normal' && `prioridade ${PRIORIDADES[prioridade]?.toLowerCase()}`,
            !!recorrenciaDias && `repete a cada ${recorrenciaDias} dias`,
          ]
            .filter(Boolean)
            .join(' · '),
        ]}
      >
        {titulo}
      </ComApoio>
    ),
  },
  {
    key: 'onde',
    header: 'Onde',
    sortable: true,
    accessor: ({ clienteNome }) => clienteNome,
    render: ({ clienteNome, postoNome }) => <ComApoio apoio={[postoNome]}>{clienteNome || '—'}</ComApoio>,
  },
  {
    key: 'inicio',
    header: 'Início previsto',
    sortable: true,
    accessor: ({ inicioPrevisto }) => inicioPrevisto,
    render: ({ inicioPrevisto }) => dataHoraBr(inicioPrevisto),
  },
  {
    key: 'prazo',
    header: 'Prazo',
    sortable: true,
    // An order without a limit yields empty text as its column value.
    accessor: ordem => prazoDaOrdem(ordem, agora).limiteEm ?? '',
    render: ordem => <EtiquetaDoPrazo os={ordem} agora={agora} />,
  },
  {
    key: 'responsavel',
    header: 'Responsável',
    sortable: true,
    accessor: ({ responsavelNome }) => responsavelNome || 'Sem responsável',
  },
  {
    key: 'situacao',
    header: 'Etapa',
    sortable: true,
    accessor: ({ situacao }) => situacao,
    render: ordem => <SeloDaOrdem situacao={ordem.situacao} />,
  },
]

export function OrdensPage() {
  const { ator } = useAuth()
  const agora = useAgora()
  const [endereco, trocarEndereco] = useParametrosDaUrl()
  const { aberto, abrir, voltar } = useRegistroAberto('os')
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTROS)
  const [nova, setNova] = useState(false)
  const [modelos, setModelos] = useState(false)
  // `Number('')` is 0, which falls through to 30 days; '90' becomes 90. Changing this filter is
  // what changes the query; the others work on orders already read.
  const { data: ordens, ...leitura } = useOrdens(Number(filtros.encerradas) || DIAS_DE_SEMPRE, agora)
  const abre = !!ator && abreOrdens(ator)
  // An address with `nova=1` opens the form only for someone who may open orders.
  const pedida = abre && endereco.get('nova') === '1'

  // The form can be open through local state or through the address, so closing undoes both.
  // `replace` keeps the back button from returning to an address that would open the form again.
  function fecharNova() {
    setNova(false)
    if (pedida) trocarEndereco(comParametros({ nova: '', contrato: '' }), { replace: true })
  }

  const formulario = (nova || pedida) && (
    <JanelaDaOrdem
      ordem={null}
      contratoId={endereco.get('contrato') ?? ''}
      aoFechar={fecharNova}
      aoSalvar={id => {
        // Local state must be cleared here as well, or the form would reappear when the person
        // comes back from the saved order to the list.
        setNova(false)
        // Quem voltasse a este endereço acharia outra ordem em branco para abrir.
        if (pedida) trocarEndereco(comParametros({ nova: '', contrato: '', os: id }), { replace: true })
        else abrir(id)
      }}
    />
  )
  // This return comes after all the hooks, whose order React needs to be the same in each render.
  // The `key` remounts the view when the id changes, so no state passes from one order to another.
  if (aberto) return <OrdemAberta key={aberto} id={aberto} aoVoltar={voltar} />

  // A value outside the table falls back to 'abertas'. `Object.hasOwn` also refuses inherited
  // names such as 'toString', which a plain lookup would accept.
  const recorte = Object.hasOwn(RECORTES, filtros.recorte) ? filtros.recorte : 'abertas'
  // Filtering happens in memory. The last argument only swaps the order: `ordemNoFiltro` hands
  // over the text first, while `textoCasa` takes the search first.
  const achadas = ordens.filter(ordem =>
    ordemNoFiltro(
      ordem,
      {
        recorte,
        busca: filtros.busca,
        clienteId: filtros.cliente,
        postoId: filtros.posto,
        natureza: filtros.natureza,
        prioridade: filtros.prioridade,
        responsavelId: filtros.responsavel,
      },
      agora,
      (texto, busca) => textoCasa(busca, texto),
    ),
  )
  // One field name both reads the current value and writes the new one, so the two can't drift
  // apart.
  const filtro = (rotulo: string, campo: keyof typeof SEM_FILTROS, opcoes: Opcoes) => ({
    rotulo,
    opcoes,
    valor: filtros[campo],
    aoMudar: (valor: string) => filtrar({ [campo]: valor }),
  })
  return (
    <TelaDeLista
      acoes={
        !!ator &&
        mudaOrdens(ator) && (
          <Botao variante="secundario" onClick={() => setModelos(true)}>
            Modelos
          </Botao>
        )
      }
      novo={abre && { texto: 'Nova ordem', aoClicar: () => setNova(true) }}
      leitura={leitura}
      oQue="as ordens de serviço"
      vazio={{
        icone: <ClipboardList />,
        titulo: 'Nenhuma ordem de serviço',
        dica: 'Uma ordem sai do contrato já com o local, a equipe e o passo a passo.',
      }}
      antes={
        <AntesDaLista>
          <Indicadores
            itens={indicadoresDe(ordens, agora).map(item => ({
              ...item,
              ativo: recorte === item.id,
              // A click on the indicator already active releases it and shows 'todas', rather than
              // returning to 'abertas'.
              aoClicar: () => filtrar({ recorte: recorte === item.id ? 'todas' : item.id }),
            }))}
          />
        </AntesDaLista>
      }
      lista={{
        linhas: ordens,
        visiveis: achadas,
        filtros: {
          busca: (
            <CaixaDeBusca
              valor={filtros.busca}
              aoMudar={busca => filtrar({ busca })}
              placeholder="Número, título, cliente ou posto…"
            />
          ),
          filtros: [
            filtro(
              'Cliente',
              'cliente',
              opcoesDistintas(
                ordens,
                o => o.clienteId,
                (_, o) => o.clienteNome,
              ),
            ),
            filtro(
              'Posto',
              'posto',
              opcoesDistintas(
                ordens,
                o => o.postoId,
                (_, o) => o.postoNome,
              ),
            ),
            filtro('Serviço', 'natureza', NATUREZAS),
            filtro('Prioridade', 'prioridade', PRIORIDADES),
            filtro(
              'Responsável',
              'responsavel',
              opcoesDistintas(
                ordens,
                o => o.responsavelId,
                (_, o) => o.responsavelNome,
              ),
            ),
            { ...filtro('Encerradas', 'encerradas', ENCERRADAS), todos: 'Em um mês', ordenar: false },
          ],
          extraAtivo: recorte !== SEM_FILTROS.recorte,
          nomeDoItem: ['ordem', 'ordens'],
          // Clearing also brings back the 'abertas' view and the 30-day period, not just empty
          // fields.
          aoLimpar: () => filtrar(SEM_FILTROS),
        },
      }}
      semAchados={recorte === 'atrasadas' ? 'Nenhuma ordem atrasada.' : 'Nenhuma ordem com estes filtros.'}
      columns={colunas(agora)}
      getRowId={({ id }) => id}
      aoAbrir={({ id }) => abrir(id)}
    >
      {formulario}
      {modelos && <JanelaDosModelos aoFechar={() => setModelos(false)} />}
    </TelaDeLista>
  )
}
