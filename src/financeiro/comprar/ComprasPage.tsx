import { Plus, ShoppingCart } from 'lucide-react'
import { useMemo, useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { CaixaDeBusca } from '@/data/ui/listas/CaixaDeBusca'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { FiltrosDaLista } from '@/data/ui/listas/filtros'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, Painel, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { useParametrosDaUrl } from '@/shell/inicio/navegar'
import { useFornecedores } from '../fornecedores/useFornecedores'
import { cotacaoVencedora, descricaoDaCompra } from './compras'
import { DetalheDaCompra } from './DetalheDaCompra'
import { lancaAContaDaCompra } from './direitos'
import { type FiltroDeCompras, filtrarCompras, SEM_FILTRO } from './filtrarCompras'
import { JanelaDaRequisicao } from './JanelaDaRequisicao'
import { esperaLancamento } from './receberCompra'
import { SeloDaCompra } from './SeloDaCompra'
import type { Compra } from './tipos'

const ETAPAS = [
  { valor: 'abertos', rotulo: 'Abertos' },
  { valor: 'concluidos', rotulo: 'Concluídos' },
  { valor: 'todos', rotulo: 'Todos' },
] as const

const colunas = (nomeDoPosto: (compra: Compra) => string | undefined): Coluna<Compra>[] => [
  {
    key: 'pedido',
    header: 'Pedido',
    cede: { peso: 1, minimoPx: 180 },
    render: compra => <ComApoio apoio={[compra.numero]}>{descricaoDaCompra(compra)}</ComApoio>,
  },
  {
    key: 'destino',
    header: 'Quem pede',
    render: compra => <ComApoio apoio={[nomeDoPosto(compra) ?? 'Estrutura']}>{compra.solicitanteNome || '—'}</ComApoio>,
  },
  {
    key: 'fornecedor',
    header: 'Fornecedor',
    cede: { peso: 1, minimoPx: 160 },
    render: compra =>
      cotacaoVencedora(compra)?.fornecedorNome ?? pluralizar(compra.cotacoes.length, 'cotação', 'cotações'),
  },
  { key: 'etapa', header: 'Etapa', render: compra => <SeloDaCompra compra={compra} /> },
  {
    key: 'valor',
    header: 'Valor',
    align: 'right',
    render(compra) {
      const vencedora = cotacaoVencedora(compra)
      return vencedora ? formatarCentavos(vencedora.valorTotalCentavos) : '—'
    },
  },
]

const maisNovoPrimeiro = (a: Compra, b: Compra) =>
  (b.numero ?? '').localeCompare(a.numero ?? '', 'pt-BR', { numeric: true })

export function ComprasPage() {
  const { ator } = useAuth()
  const { pertenceEmpresa } = useEmpresa()
  const [parametros, trocarParametros] = useParametrosDaUrl()
  const { data: lidas, loading: lendo, error: erro } = useCollection<Compra>('compras')
  const { data: postos } = useCollection<OpcaoDeFiltro>('postos')
  const { fornecedores } = useFornecedores()
  const [filtro, setFiltro] = useState(SEM_FILTRO)
  const [criando, setCriando] = useState(false)
  const mudar = (mudanca: Partial<FiltroDeCompras>) => setFiltro(atual => ({ ...atual, ...mudanca }))
  const abrir = (id: string) => trocarParametros({ compra: id })

  const postoPorId = useMemo(() => mapaPorId(postos), [postos])
  const nomeDoPosto = ({ postoId = '' }: Compra) => postoPorId.get(postoId)?.nome
  const compras = useMemo(
    () => lidas.filter(({ empresaId }) => pertenceEmpresa(empresaId)).sort(maisNovoPrimeiro),
    [lidas, pertenceEmpresa],
  )
  const visiveis = filtrarCompras(compras, filtro, nomeDoPosto)
  const porLancar = compras.filter(({ recebimentos }) => recebimentos.some(esperaLancamento))
  const aberta = lidas.find(({ id }) => id === parametros.get('compra'))

  const botaoDeNova = ator && atorPode(ator, 'inserir') && (
    <Botao icone={<Plus aria-hidden size={16} />} onClick={() => setCriando(true)}>
      Nova requisição
    </Botao>
  )
  return (
    <Pagina>
      <TituloDaPagina
        titulo="Compras"
        subtitulo="Da requisição à entrega: cotar, aprovar, pedir e receber."
        acoes={compras.length > 0 && botaoDeNova}
      />
      {porLancar.length > 0 && ator && lancaAContaDaCompra(ator) && (
        <Aviso
          acoes={porLancar.slice(0, 5).map(({ id, numero }) => (
            <Botao key={id} variante="escritorio" onClick={() => abrir(id)}>
              {numero}
            </Botao>
          ))}
        >
          {pluralizar(porLancar.length, 'pedido tem', 'pedidos têm')} entrega recebida e ainda sem conta a pagar.
        </Aviso>
      )}
      {erro ? (
        <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os pedidos de compra')} />
      ) : lendo ? (
        <Painel className="p-4!">
          <Esqueleto linhas={8} altura="h-11" />
        </Painel>
      ) : compras.length === 0 ? (
        <Painel>
          <Vazio
            icone={<ShoppingCart />}
            titulo="Nenhum pedido de compra"
            dica="Comece pela requisição do que falta. Cada entrega recebida vira uma conta a pagar."
            acao={botaoDeNova}
          />
        </Painel>
      ) : (
        <>
          <div>
            <Segmentos rotulo="Etapa" valor={filtro.etapa} opcoes={ETAPAS} onChange={etapa => mudar({ etapa })} />
          </div>
          <FiltrosDaLista
            busca={
              <CaixaDeBusca
                valor={filtro.busca}
                onChange={busca => mudar({ busca })}
                placeholder="Número, item, fornecedor ou nota…"
              />
            }
            filtros={[
              { rotulo: 'Posto', valor: filtro.postoId, opcoes: postos, onChange: postoId => mudar({ postoId }) },
              {
                rotulo: 'Fornecedor',
                valor: filtro.fornecedorId,
                opcoes: fornecedores,
                onChange: fornecedorId => mudar({ fornecedorId }),
              },
            ]}
            mostrando={visiveis.length}
            total={compras.length}
            nomeDoItem={['pedido', 'pedidos']}
            onLimpar={() => setFiltro({ ...SEM_FILTRO, etapa: filtro.etapa })}
            extraAtivo={filtro.urgente}
          >
            <LinhaDeMarcar checked={filtro.urgente} onChange={urgente => mudar({ urgente })}>
              Só urgentes
            </LinhaDeMarcar>
          </FiltrosDaLista>
          <DataTable
            columns={colunas(nomeDoPosto)}
            data={visiveis}
            getRowId={({ id }) => id}
            aoAbrir={({ id }) => abrir(id)}
            emptyMessage="Nenhum pedido com esses filtros."
          />
        </>
      )}
      {aberta && (
        <DetalheDaCompra key={aberta.id} compra={aberta} postos={postos} aoFechar={() => trocarParametros({})} />
      )}
      {criando && <JanelaDaRequisicao postos={postos} aoCriar={abrir} aoFechar={() => setCriando(false)} />}
    </Pagina>
  )
}
