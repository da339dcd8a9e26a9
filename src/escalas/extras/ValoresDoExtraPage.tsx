/*
 * Lists the daily values by function and by post, and opens the window that creates or edits them.
 * The table, posts and clients come from live collections; maps by id turn a row's postoId into a
 * readable place, used by the column and by the search alike. One piece of state says which row is
 * open, and the window exists only while it is filled. Deleting goes through a confirmation before
 * the write, and the actions offered depend on the actor's permissions.
 */
import { CircleDollarSign, Pencil, Trash2 } from 'lucide-react'
import { useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { deleteItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { compararTexto } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { motivoDoErro } from '@/sessao/erros/frases'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import type { Posto, ValorDoExtraNaTabela } from '../tipos'
import { JanelaDoValor } from './JanelaDoValor'
import { normalizarFuncaoDoExtra } from './valorDoExtra'

/**
 * The map is keyed by the normalized name, so spellings that normalize alike become one option and
 * the last one read wins. The caller puts the functions of the posts first and the cargos after,
 * so the spelling of the cargo prevails. Empty names are dropped before sorting.
 */
const semRepetir = (funcoes: readonly string[]): string[] =>
  [...new Map(funcoes.map(funcao => [normalizarFuncaoDoExtra(funcao), funcao])).values()]
    .filter(Boolean)
    .sort(compararTexto)

/**
 * The place arrives as a ready phrase that completes the question, as in "Excluir o valor de Vigia
 * na tabela geral?".
 */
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
  const { data: tabela, ...leitura } = useCollection('extras_tabela')
  const { data: postos, ...lendoPostos } = useCollection('postos')
  const clientes = mapaPorId(useCollection('clientes').data)
  const { cargos } = useParametrosDP().config
  // Null is closed, an empty object is a new row and a full row is an edit. The empty object is
  // truthy, which is what lets the window open for a new value. Closing unmounts it, so the next
  // opening builds its draft from the new row.
  const [aberta, abrir] = useState<Partial<ValorDoExtraNaTabela> | null>(null)

  // Role and action are both checked, and without an actor everything is refused.
  const pode = (acao: string) => !!ator && temPapel(ator, 'Admin', 'RH', 'Financeiro') && atorPode(ator, acao)
  const postosPorId = mapaPorId(postos)
  const comOCliente = ({ nome, clienteId }: Posto) => [nome, clientes.get(clienteId)?.nome].filter(Boolean).join(' — ')
  const ondeVale = ({ postoId }: ValorDoExtraNaTabela) => {
    const posto = postosPorId.get(postoId ?? '')
    // There are three cases: a post that was found shows its name and client; a postoId without a
    // post goes to seNaoVeio with the state of the reading, since the post may be missing because
    // the posts were not read; no postoId is the general table.
    return posto ? comOCliente(posto) : postoId ? seNaoVeio('postos', 'posto removido', lendoPostos) : 'Tabela geral'
  }
  // toSorted works on a copy, so the array from the collection keeps its order. Rows of the same
  // function are then ordered by post id, not by post name.
  const linhas = tabela.toSorted((a, b) => compararTexto(a.funcao, b.funcao) || compararTexto(a.postoId, b.postoId))
  const lista = useListaFiltrada(linhas, {
    nomeDoItem: ['valor', 'valores'],
    busca: 'Buscar por função ou posto…',
    // The search covers the function and also the place text, which carries the client's name, so
    // typing a client finds the rows of its posts.
    nomeDe: ({ funcao }) => funcao,
    extraDe: ondeVale,
  })

  async function excluir({ id, funcao, postoId }: ValorDoExtraNaTabela) {
    const onde = postoId
      ? `no posto ${postosPorId.get(postoId)?.nome ?? seNaoVeio('postos', 'removido')}`
      : 'na tabela geral'
    // A refused confirmation returns null, with no success text, and nothing is deleted. The text
    // is returned only after the deletion has been awaited; if it throws, the error goes up to
    // gravar.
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
      // The value stays a number of cents for sorting; as text, 1.000 would come before 200. The
      // formatting is left to render.
      accessor: linha => linha.valorCentavos,
      render: linha => formatarCentavos(linha.valorCentavos),
    },
    {
      key: 'ativo',
      header: 'Situação',
      // Only an explicit false is out of use; a row without the field counts as in use, the same
      // reading the window makes.
      render: ({ ativo }) => (ativo === false ? <Selo>Fora de uso</Selo> : <Selo tom="ok">Em uso</Selo>),
    },
    { key: 'por', header: 'Gravado por', accessor: linha => linha.por || '—' },
    {
      key: 'acoes',
      header: 'Ações',
      align: 'right',
      // Editing and deleting are asked about separately, so a row may show one button, both or
      // neither. The row id goes along to gravar with the deletion.
      render: linha => (
        <>
          {pode('editar') && (
            <BotaoIcone title={`Editar o valor de ${linha.funcao}`} onClick={() => abrir(linha)}>
              <Pencil aria-hidden size={16} />
            </BotaoIcone>
          )}
          {pode('excluir') && (
            <BotaoIcone
              title={`Excluir o valor de ${linha.funcao}`}
              onClick={() => gravar(() => excluir(linha), '', linha.id)}
            >
              <Trash2 aria-hidden size={16} />
            </BotaoIcone>
          )}
        </>
      ),
    },
  ]

  // The window receives the unfiltered table, because its validation must also see rows hidden by
  // the search. The function options join those planned in the posts, where a post without
  // previstos adds none, with the names of the cargos.
  return (
    <TelaDeLista
      titulo="Valores do extra"
      subtitulo="Quanto vale um dia de cada função. A linha de um posto vale mais que a da tabela geral."
      novo={pode('inserir') && { texto: 'Novo valor', aoClicar: () => abrir({}) }}
      leitura={leitura}
      oQue="os valores"
      vazio={{
        icone: <CircleDollarSign />,
        titulo: 'Nenhum valor aqui',
        dica: 'Sem o da função, o extra fica esperando e não pode ir para pagamento.',
      }}
      lista={lista}
      semAchados="Nenhum valor com essa busca."
      columns={colunas}
      getRowId={({ id }) => id}
    >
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
    </TelaDeLista>
  )
}
