import { Pencil, Plus, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { textoCasa } from '@/data/ui/listas/busca'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { BarraFiltros } from '@/data/ui/listas/filtros'
import { useFiltrosDaTela } from '@/data/ui/listas/useFiltrosDaTela'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDP } from '@/folha/parametros'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro, motivoDoErro } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import type { Posto, ValorDoExtraNaTabela } from '../tipos'
import { JanelaDoValor } from './JanelaDoValor'
import { normalizarFuncaoDoExtra } from './valorDoExtra'

const semRepetir = (funcoes: readonly string[]): string[] =>
  [...new Map(funcoes.map(funcao => [normalizarFuncaoDoExtra(funcao), funcao])).values()]
    .filter(Boolean)
    .sort(compararTexto)

const confirmarExclusao = (funcao: string, onde: string) =>
  pedirConfirmacao({
    titulo: `Excluir o valor de ${funcao} ${onde}?`,
    mensagem:
      'Os extras já lançados guardam o valor deles e não mudam. Os próximos lançamentos desta função passam a usar a tabela geral (ou ficam "sem valor").',
    tom: 'perigo',
    confirmar: 'Excluir o valor',
    cancelar: 'Manter',
  })

export function ValoresDoExtraPage() {
  const { ator } = useAuth()
  const { gravar } = useGravacao({ frase: erro => `Não excluiu: ${motivoDoErro(erro)}.` })
  const { data: tabela, loading, error } = useCollection('extras_tabela')
  const { data: postos } = useCollection('postos')
  const clientes = mapaPorId(useCollection('clientes').data)
  const { cargos } = useParametrosDP().config
  const [{ busca }, filtrar] = useFiltrosDaTela({ busca: '' })
  const [aberta, abrir] = useState<Partial<ValorDoExtraNaTabela> | null>(null)

  const pode = (acao: string) => !!ator && temPapel(ator, 'Admin', 'RH', 'Financeiro') && atorPode(ator, acao)
  const postosPorId = mapaPorId(postos)
  const comOCliente = ({ nome, clienteId }: Posto) => [nome, clientes.get(clienteId)?.nome].filter(Boolean).join(' — ')
  const ondeVale = ({ postoId }: ValorDoExtraNaTabela) => {
    const posto = postosPorId.get(postoId ?? '')
    return posto ? comOCliente(posto) : postoId ? 'posto removido' : 'Tabela geral'
  }
  const linhas = tabela
    .filter(linha => textoCasa(busca, linha.funcao, ondeVale(linha)))
    .sort((a, b) => compararTexto(a.funcao, b.funcao) || compararTexto(a.postoId, b.postoId))

  async function excluir({ id, funcao, postoId }: ValorDoExtraNaTabela) {
    const onde = postoId ? `no posto ${postosPorId.get(postoId)?.nome ?? 'removido'}` : 'na tabela geral'
    if (!(await confirmarExclusao(funcao, onde))) return null
    await deleteItem('extras_tabela', id)
    return 'Valor excluído.'
  }

  const colunas: Coluna<ValorDoExtraNaTabela>[] = [
    { key: 'funcao', header: 'Função', sortable: true, accessor: linha => linha.funcao },
    { key: 'onde', header: 'Onde vale', sortable: true, accessor: ondeVale, cede: { peso: 1, minimoPx: 140 } },
    {
      key: 'valor',
      header: 'Diária',
      align: 'right',
      sortable: true,
      accessor: linha => linha.valorCentavos,
      render: linha => formatarCentavos(linha.valorCentavos),
    },
    {
      key: 'ativo',
      header: 'Situação',
      render: ({ ativo }) => (ativo === false ? <Selo>Fora de uso</Selo> : <Selo tom="ok">Em uso</Selo>),
    },
    { key: 'por', header: 'Gravado por', accessor: linha => linha.por || '—' },
    {
      key: 'acoes',
      header: 'Ações',
      align: 'right',
      render: linha => (
        <>
          {pode('editar') && (
            <BotaoIcone title={`Editar o valor de ${linha.funcao}`} onClick={() => abrir(linha)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
          )}
          {pode('excluir') && (
            <BotaoIcone title={`Excluir o valor de ${linha.funcao}`} onClick={() => gravar(() => excluir(linha))}>
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          )}
        </>
      ),
    },
  ]

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Valores do extra"
        subtitulo="Quanto vale um dia de cada função. A linha de um posto vale mais que a da tabela geral."
        acoes={
          pode('inserir') && (
            <Botao icone={<Plus aria-hidden size={16} />} disabled={loading || !!error} onClick={() => abrir({})}>
              Novo valor
            </Botao>
          )
        }
      />
      <BarraFiltros
        busca={busca}
        onBusca={texto => filtrar({ busca: texto })}
        placeholder="Buscar por função ou posto…"
      />
      {error ? (
        <ErroComTentar mensagem={mensagemDeErro(error, 'ler os valores')} />
      ) : loading ? (
        <Esqueleto linhas={5} altura="h-10" />
      ) : (
        <DataTable
          noEndereco
          columns={colunas}
          data={linhas}
          getRowId={({ id }) => id}
          emptyMessage={
            tabela.length
              ? 'Nenhum valor com essa busca.'
              : 'Nenhum valor aqui. Sem o da função, o extra fica esperando e não pode ir para pagamento.'
          }
        />
      )}
      {aberta && (
        <JanelaDoValor
          linha={aberta}
          tabela={tabela}
          postos={postos}
          funcoes={semRepetir([
            ...postos.flatMap(({ previstos = [] }) => previstos.map(({ funcao }) => funcao)),
            ...cargos.map(({ nome }) => nome),
          ])}
          nomeDoPosto={comOCliente}
          aoFechar={() => abrir(null)}
        />
      )}
    </Pagina>
  )
}
