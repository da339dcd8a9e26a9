/*
 * Lists the maintenance records of the chosen period, with totals above and a menu of actions on
 * the rows that have any. The records pass first through the car filter, which feeds the totals,
 * and then through the situation filter and the sort, which feed the table. A click in the menu
 * stores an action and a record id; the next render looks the record up again and hands it to
 * DialogoDaManutencao. New records are made in a separate drawer, opened by the button beside the
 * filters.
 */
import { Wrench } from 'lucide-react'
import { useState } from 'react'
import { agoraEmISO, dentroDoPeriodo } from '@/data/calendario/fuso'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { FotoGuardada } from '@/data/fotos/FotoGuardada'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo, type Tom } from '@/data/ui/avisos/Selo'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Indicadores } from '@/data/ui/graficos/Indicadores'
import { MenuDeAcoes } from '@/data/ui/janelas/MenuDeAcoes'
import { AntesDaLista } from '@/data/ui/listas/AntesDaLista'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { periodoDosUltimosDias } from '@/data/ui/listas/periodo'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import type { PropsDaAba } from '../cadastrar/FrotaPage'
import { fotoEhDaVistoria } from '../fotos/caminhos'
import { numeroBr } from '../regras/valores'
import { opcoesDosCarros } from '../regras/veiculo'
import { custoDaManutencao } from '../relatorios/papelDaFicha'
import type { ManutencaoFrota } from '../tipos'
import {
  ACOES_DA_MANUTENCAO,
  type AcaoDaManutencao,
  acoesDaManutencao,
  DialogoDaManutencao,
} from './DialogoDaManutencao'
import { FormularioDeManutencao } from './FormularioDeManutencao'
import { diasParado, resumoDasManutencoes } from './manutencao'
import { useManutencoes } from './useManutencoes'

/**
 * The order of the keys matters: ORDEM is read from it and gives the Situação column its sort
 * values. The same object supplies the options of the situation filter.
 */
const SITUACOES: Readonly<Record<ManutencaoFrota['status'], { rotulo: string; tom: Tom }>> = {
  aviso: { rotulo: 'Defeito avisado', tom: 'atencao' },
  aberta: { rotulo: 'Na oficina', tom: 'grave' },
  concluida: { rotulo: 'Concluída', tom: 'ok' },
  cancelada: { rotulo: 'Não procede', tom: 'neutro' },
}
/**
 * Positions are aviso 0, aberta 1, concluida 2, cancelada 3.
 */
const ORDEM = Object.keys(SITUACOES)

/**
 * Null and 0 both become a dash, so a record with no standing time does not read as "0 d".
 */
const emDias = (dias: number | null) => (dias ? `${numeroBr(dias, 1)} d` : '—')

/**
 * A function rather than a constant because the Parado column is measured against the moment
 * passed in.
 */
const colunas = (agora: string): Coluna<ManutencaoFrota>[] => [
  { key: 'placa', header: 'Carro', sortable: true, accessor: ({ placa }) => placa },
  {
    key: 'oque',
    header: 'O quê',
    // When filled, servico takes the place of descricao, and motivoCancelamento that of oficina.
    // Photos whose path does not match the creator and the record id are skipped, but the
    // numbering keeps their place: if the first of three is skipped, the others still read "Foto
    // 2" and "Foto 3".
    render: ({ id, criadoPorUid, categoriaNome, descricao, servico, motivoCancelamento, oficina, fotos }) => (
      <div className="flex max-w-prose flex-col gap-1">
        <span>
          <b className="font-medium">{categoriaNome}</b>
          {(servico || descricao) && ` — ${servico || descricao}`}
        </span>
        {(oficina || motivoCancelamento) && (
          <span className="text-xs text-slate-600">{motivoCancelamento || oficina}</span>
        )}
        {fotos.length > 0 && (
          <span className="flex gap-1">
            {fotos.map(
              (foto, i) =>
                fotoEhDaVistoria(foto, criadoPorUid, id) && (
                  <FotoGuardada key={foto} caminho={foto} alt={`Foto ${i + 1} do defeito`} className="size-14" />
                ),
            )}
          </span>
        )}
      </div>
    ),
  },
  {
    key: 'aberta',
    header: 'Aberta em',
    sortable: true,
    // Sorts by the stored ISO text, which follows time; the day written by diaBr is for reading.
    accessor: ({ abertaEm }) => abertaEm,
    render: ({ abertaEm, criadoPorNome }) => (
      <>
        {diaBr(abertaEm)}
        <span className="block text-xs text-slate-600">{criadoPorNome}</span>
      </>
    ),
  },
  {
    key: 'situacao',
    header: 'Situação',
    sortable: true,
    // Sorts by stage instead of by label: alphabetically, "Concluída" would come before "Na
    // oficina".
    accessor: ({ status }) => ORDEM.indexOf(status),
    render: ({ status }) => <Selo tom={SITUACOES[status].tom}>{SITUACOES[status].rotulo}</Selo>,
  },
  { key: 'parado', header: 'Parado', align: 'right', render: manutencao => emDias(diasParado(manutencao, agora)) },
  { key: 'custo', header: 'Custo', align: 'right', render: custoDaManutencao },
]

/**
 * Shared by the period, the filters and the table, so all three must keep using the same value.
 */
const LISTA = 'oficina'
/**
 * An empty string means no restriction on that field, as the `!filtros.carro` and
 * `!filtros.situacao` tests expect. Clearing the filters goes back to this object.
 */
const SEM_FILTRO = { carro: '', situacao: '' }

export function AbaDeManutencao({ frota: { veiculos } }: PropsDaAba) {
  const { ator } = useAuth()
  const [periodo, setPeriodo] = useFiltrosDaTela(periodoDosUltimosDias(90), LISTA)
  const [filtros, filtrar] = useFiltrosDaTela(SEM_FILTRO, LISTA)
  const { manutencoes, carregando, erro } = useManutencoes(periodo)
  const [abrindo, setAbrindo] = useState(false)
  // Keeps the id instead of the record, so the dialog receives the record as it stands in the
  // latest list.
  const [agindo, setAgindo] = useState<{ acao: AcaoDaManutencao; id: string } | null>(null)
  // Read once per render, so the Parado column and the totals measure against the same instant.
  const agora = agoraEmISO()
  // Kept apart from visiveis because the totals follow the car but not the situation: choosing
  // "Concluída" leaves the "Na oficina" total as it was.
  const doCarro = manutencoes.filter(({ veiculoId }) => !filtros.carro || veiculoId === filtros.carro)
  // Pending records (aviso or aberta) come first, and within each group the latest opened. With a
  // concluida and b aviso, the first difference is 1 - 0 = 1, so b goes ahead; with both pending
  // it is 0 and abertaEm decides. The filter has already made a new array, so sorting does not
  // disturb doCarro.
  const visiveis = doCarro
    .filter(({ status }) => !filtros.situacao || status === filtros.situacao)
    .sort(
      (a, b) =>
        Number(b.status === 'aviso' || b.status === 'aberta') - Number(a.status === 'aviso' || a.status === 'aberta') ||
        Number(a.abertaEm < b.abertaEm) - Number(a.abertaEm > b.abertaEm),
    )
  // Como na ficha e no relatório, o custo é do período em que se deu a baixa.
  const resumo = resumoDasManutencoes(
    doCarro.filter(({ status, concluidaEm }) => status !== 'concluida' || dentroDoPeriodo(concluidaEm, periodo)),
    agora,
  )
  // Searched in the whole list, not in visiveis, so the table filters do not close an open dialog.
  // If the record leaves the loaded list, this is undefined and the dialog is not drawn.
  const escolhida = manutencoes.find(({ id }) => id === agindo?.id)
  // Falls back to empty strings while there is no ator, since the forms expect text.
  const autor = { uid: ator?.uid ?? '', nome: ator?.nome ?? '' }

  const comAcoes: Coluna<ManutencaoFrota>[] = [
    ...colunas(agora),
    {
      key: 'acoes',
      header: '',
      align: 'right',
      // A cancelled record has no actions; the expression is then false, which React draws as
      // nothing.
      render: manutencao => {
        const acoes = acoesDaManutencao(manutencao)
        return (
          acoes.length > 0 && (
            <MenuDeAcoes
              rotulo={manutencao.status === 'concluida' ? 'Mais' : 'Resolver'}
              variante="escritorio"
              itens={acoes.map(acao => ({
                id: acao,
                rotulo: ACOES_DA_MANUTENCAO[acao],
                aoClicar: () => setAgindo({ acao, id: manutencao.id }),
              }))}
            />
          )
        )
      },
    },
  ]

  // This return has to stay below the hooks, because React needs them called in the same order on
  // every render.
  if (erro) return <ErroComTentar mensagem={erro} />
  return (
    <div className="flex flex-col gap-4">
      <AntesDaLista>
        <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />
        <Indicadores
          itens={[
            { rotulo: 'Na oficina', valor: resumo.abertas, tom: resumo.abertas ? 'grave' : 'neutro' },
            { rotulo: 'Defeitos avisados', valor: resumo.avisos, tom: resumo.avisos ? 'atencao' : 'neutro' },
            {
              rotulo: 'Concluídas',
              valor: resumo.concluidas,
              apoio: resumo.preventivas > 0 && quantidadeComNome(resumo.preventivas, 'preventiva', 'preventivas'),
            },
            {
              rotulo: 'Custo',
              valor: formatarCentavos(resumo.custoCentavos),
              apoio: resumo.semCusto > 0 && `${resumo.semCusto} sem custo lançado`,
            },
            {
              rotulo: 'Dias parado',
              valor: numeroBr(resumo.diasParado, 1),
              apoio: resumo.porCategoria[0] && `mais: ${resumo.porCategoria[0].nome}`,
            },
          ]}
        />
      </AntesDaLista>
      <FiltrosDaLista
        mostrando={visiveis.length}
        total={manutencoes.length}
        nomeDoItem={['manutenção', 'manutenções']}
        aoLimpar={() => filtrar(SEM_FILTRO)}
        filtros={[
          {
            rotulo: 'Carro',
            valor: filtros.carro,
            aoMudar: carro => filtrar({ carro }),
            opcoes: opcoesDosCarros(veiculos),
          },
          {
            rotulo: 'Situação',
            valor: filtros.situacao,
            aoMudar: situacao => filtrar({ situacao }),
            opcoes: SITUACOES,
          },
        ]}
        acoes={
          <Botao icone={<Wrench aria-hidden size={16} />} onClick={() => setAbrindo(true)}>
            Nova manutenção
          </Botao>
        }
      />
      {carregando ? (
        <Esqueleto linhas={8} altura="h-12" />
      ) : (
        <DataTable
          noEndereco={LISTA}
          columns={comAcoes}
          data={visiveis}
          getRowId={({ id }) => id}
          emptyMessage={
            manutencoes.length ? 'Nenhuma manutenção com estes filtros.' : 'Nenhum defeito ou manutenção neste período.'
          }
        />
      )}
      {abrindo && <FormularioDeManutencao veiculos={veiculos} autor={autor} aoFechar={() => setAbrindo(false)} />}
      {agindo && escolhida && (
        <DialogoDaManutencao
          acao={agindo.acao}
          manutencao={escolhida}
          todas={manutencoes}
          autor={autor}
          aoFechar={() => setAgindo(null)}
        />
      )}
    </div>
  )
}
