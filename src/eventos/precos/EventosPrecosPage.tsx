/*
 * Lists the price models of the event roles with their margin, and offers creating, editing,
 * duplicating, switching off and deleting according to the user's permissions. The prices are put
 * in order, filtered by the search and drawn through the columns. The aberta state decides whether
 * JanelaDoPreco is open and on which row. Switching off and deleting share one gravar, whose
 * gravando flag disables both kinds of button during a write.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Copy, Eye, EyeOff, Pencil, Tag, Trash2 } from 'lucide-react'
import { useMemo, useState } from 'react'
import { deleteItem, updateItem } from '@/data/gravacao/itens'
import { useCollection } from '@/data/leituras/ganchos'
import { seNaoVeio } from '@/data/leituras/recebeTudo'
import { semColecao } from '@/data/leituras/referencias'
import { useLeitura } from '@/data/leituras/useLeitura'
import { compararTexto } from '@/data/texto/basico'
import { Selo } from '@/data/ui/avisos/Selo'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import type { Coluna } from '@/data/ui/listas/DataTable'
import { TelaDeLista } from '@/data/ui/listas/TelaDeLista'
import { useListaFiltrada } from '@/data/ui/listas/useListaFiltrada'
import { BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { atorPode } from '@/sessao/permissoes/ator'
import { usePodeVerValores } from '@/sessao/usePodeVerValores'
import { formatarDinheiroDoEvento as dinheiro } from '../noite/contasDaNoite'
import { useFuncoesDosEventos } from '../noite/useEventosConfig'
import type { PrecoDeEvento } from '../tipos'
import { margemDoPreco } from './formularioDoPreco'
import { JanelaDoPreco } from './JanelaDoPreco'

/**
 * A null state means the window is closed, while { preco: null } opens it for a new model. With
 * copia the row only lends its values.
 */
type Aberta = { preco: PrecoDeEvento | null; copia?: boolean }
/**
 * Compared with the rounded percentage: 25 earns the ok tone, 24 stays at atencao.
 */
const MARGEM_BOA_PCT = 25

/**
 * The import is used as a type only and vanishes when compiled, so the server module is not loaded
 * by this page.
 */
const diariasUsadas = noServidor<typeof import('./servidor/diariasUsadas.funcao')>('diariasUsadas')

/**
 * A meal or commission of zero leaves false in the array, and filter(Boolean) removes it before
 * joining; the daily rate and the charge appear even when zero.
 */
const valoresDaLinha = ({ diariaCentavos, cobradoCentavos, refeicaoCentavos, comissaoCentavos }: PrecoDeEvento) =>
  [
    `paga ${dinheiro(diariaCentavos)}`,
    `cobra ${dinheiro(cobradoCentavos)}`,
    refeicaoCentavos > 0 && `ref ${dinheiro(refeicaoCentavos)}`,
    comissaoCentavos > 0 && `comissão ${dinheiro(comissaoCentavos)}`,
  ]
    .filter(Boolean)
    .join(' · ')

/**
 * Vigilante with the label noite, switched off, reads "Vigilante · noite · desativado"; an empty
 * label leaves no stray separator. The same text is the column's accessor and part of the buttons'
 * accessible names.
 */
const tituloDoPreco = ({ funcao, rotulo, ativo }: PrecoDeEvento) =>
  [funcao, rotulo, !ativo && 'desativado'].filter(Boolean).join(' · ')

/**
 * The accessor gives plain cents and only render gives formatted money, so the column's value
 * stays a number: 9000 is less than 10000, which as text would be the other way round.
 */
const emDinheiro = (key: string, header: string, valorDe: (preco: PrecoDeEvento) => number): Coluna<PrecoDeEvento> => ({
  key,
  header,
  align: 'right',
  sortable: true,
  accessor: valorDe,
  render: preco => dinheiro(valorDe(preco)),
})

export function EventosPrecosPage() {
  const { ator } = useAuth()
  // Hooks must run on each render, so a user who may not see values changes the collection asked
  // for, not whether the hook is called.
  const { data: precos, ...leitura } = useCollection(usePodeVerValores() ? 'eventos_precos' : semColecao)
  const { data: clientes, ...lendoClientes } = useCollection('eventos_clientes')
  const funcoes = useFuncoesDosEventos()
  const { gravar, gravando } = useGravacao()
  const [aberta, setAberta] = useState<Aberta | null>(null)

  // Undefined for a client not loaded yet as well as for a deleted one; the contratante column
  // passes the state of the read along to word that case.
  const nomeDoCliente = (id: string | null) => clientes.find(c => c.id === id)?.nome
  // Active models come first: with a inactive and b active the subtraction gives 1, which puts a
  // after b. Ties go to role, then label. toSorted works on a copy, so the array from the read is
  // not reordered.
  const emOrdem = useMemo(
    () =>
      precos.toSorted(
        (a, b) =>
          Number(b.ativo) - Number(a.ativo) || compararTexto(a.funcao, b.funcao) || compararTexto(a.rotulo, b.rotulo),
      ),
    [precos],
  )
  // Without duplicates and in a fixed order, the same roles give the same key below, however the
  // prices arrive.
  const comPreco = [...new Set(precos.map(({ funcao }) => funcao))].sort()
  // The joined role names are the key of this read, so changing only an amount leaves it equal;
  // with no prices it is null. The value may be undefined, which is why the column reads it with
  // ?.
  const usadas = useLeitura(comPreco.join('|') || null, () => diariasUsadas({ funcoes: comPreco })).atual?.valor
  const lista = useListaFiltrada(emOrdem, {
    nomeDoItem: ['preço', 'preços'],
    busca: 'Buscar função ou contratante…',
    nomeDe: ({ funcao, rotulo }) => [funcao, rotulo].filter(Boolean).join(' '),
    // Lets the search find a model by its client's name too; one that applies to everybody has no
    // name to add.
    extraDe: ({ clienteId }) => nomeDoCliente(clienteId),
  })
  // Without an ator every action is denied.
  const pode = (acao: string) => !!ator && atorPode(ator, acao)

  // Writes the opposite of the state the row was drawn with, and picks both messages from that old
  // state: an active row stores false and answers "Modelo desativado."
  const ligar = ({ id, ativo }: PrecoDeEvento) =>
    gravar(
      async () => {
        await updateItem('eventos_precos', id, { ativo: !ativo })
        return ativo ? 'Modelo desativado.' : 'Modelo reativado.'
      },
      ativo ? 'desativar o modelo' : 'reativar o modelo',
    )

  // Nothing is deleted without a yes in the window, which repeats role, label and amounts so that
  // two variations of one role can be told apart.
  async function apagar(preco: PrecoDeEvento) {
    const sim = await pedirConfirmacao({
      titulo: 'Excluir o modelo?',
      tom: 'perigo',
      mensagem: 'Os eventos já montados continuam com os valores deles.',
      detalhes: [
        { rotulo: 'Função', valor: [preco.funcao, preco.rotulo].filter(Boolean).join(' · ') },
        { rotulo: 'Valores', valor: valoresDaLinha(preco) },
      ],
      confirmar: 'Excluir o modelo',
    })
    if (sim)
      await gravar(async () => {
        await deleteItem('eventos_precos', preco.id)
        return 'Modelo excluído.'
      }, 'excluir o modelo')
  }

  // Duplicating asks for the inserir permission because it ends in a new row; switching on or off
  // counts as editar.
  const acoesDe = (preco: PrecoDeEvento) => {
    const titulo = tituloDoPreco(preco)
    return (
      <div className="flex justify-end">
        {pode('editar') && (
          <BotaoIcone title="Editar" aria-label={`Editar ${titulo}`} onClick={() => setAberta({ preco })}>
            <Pencil aria-hidden size={16} />
          </BotaoIcone>
        )}
        {pode('inserir') && (
          <BotaoIcone
            title="Duplicar (criar variação)"
            aria-label={`Duplicar (criar variação): ${titulo}`}
            onClick={() => setAberta({ preco, copia: true })}
          >
            <Copy aria-hidden size={16} />
          </BotaoIcone>
        )}
        {pode('editar') && (
          <BotaoIcone
            title={preco.ativo ? 'Desativar' : 'Reativar'}
            aria-label={`${preco.ativo ? 'Desativar' : 'Reativar'} ${titulo}`}
            disabled={gravando}
            onClick={() => void ligar(preco)}
          >
            {preco.ativo ? <EyeOff aria-hidden size={16} /> : <Eye aria-hidden size={16} />}
          </BotaoIcone>
        )}
        {pode('excluir') && (
          <BotaoIcone
            title="Excluir"
            aria-label="Excluir o modelo"
            disabled={gravando}
            onClick={() => void apagar(preco)}
          >
            <Trash2 aria-hidden size={16} />
          </BotaoIcone>
        )}
      </div>
    )
  }

  const colunas: Coluna<PrecoDeEvento>[] = [
    {
      key: 'funcao',
      header: 'Função',
      sortable: true,
      accessor: tituloDoPreco,
      // The number of days used is looked up by role alone, so two variations of one role show the
      // same number. A missing or zero count adds no text.
      render: preco => (
        <ComApoio
          apoio={[
            [
              preco.refeicaoCentavos > 0 && `refeição ${dinheiro(preco.refeicaoCentavos)}`,
              preco.comissaoCentavos > 0 && `comissão ${dinheiro(preco.comissaoCentavos)}`,
              !!usadas?.[preco.funcao] && `${usadas[preco.funcao]} diária(s) já usadas`,
            ]
              .filter(Boolean)
              .join(' · '),
          ]}
        >
          <span className="font-medium">{tituloDoPreco(preco)}</span>
        </ComApoio>
      ),
    },
    emDinheiro('paga', 'Paga', preco => preco.diariaCentavos),
    emDinheiro('cobra', 'Cobra', preco => preco.cobradoCentavos),
    {
      key: 'margem',
      header: 'Margem',
      align: 'right',
      sortable: true,
      // Sorting goes by the percentage, not by the profit in money.
      accessor: preco => margemDoPreco(preco).pct,
      render: preco => {
        const { lucroCentavos, pct } = margemDoPreco(preco)
        // The grave tone is decided in cents, not by the percentage: a profit of 1 cent on 10000
        // rounds to 0% and is still atencao, while a profit of exactly 0 is grave.
        return (
          <Selo tom={lucroCentavos <= 0 ? 'grave' : pct >= MARGEM_BOA_PCT ? 'ok' : 'atencao'}>
            {dinheiro(lucroCentavos)} ({pct}%)
          </Selo>
        )
      },
    },
    {
      key: 'contratante',
      header: 'Contratante',
      cede: { peso: 1, minimoPx: 120 },
      // No clienteId means the price serves every client. An id without a name goes to seNaoVeio
      // with the state of the read, as the list may simply not have arrived.
      accessor: ({ clienteId }) =>
        clienteId
          ? (nomeDoCliente(clienteId) ?? seNaoVeio('eventos_clientes', 'um contratante excluído', lendoClientes))
          : 'Todos',
    },
    { key: 'acoes', header: <span className="sr-only">Ações</span>, align: 'right', render: acoesDe },
  ]

  // The window is rendered only while aberta is set, so closing it discards its draft and the next
  // opening fills the form afresh.
  return (
    <TelaDeLista
      novo={pode('inserir') && { texto: 'Novo preço', aoClicar: () => setAberta({ preco: null }) }}
      leitura={leitura}
      oQue="os preços"
      vazio={{
        icone: <Tag />,
        titulo: 'Nenhum preço ainda.',
        dica: 'Diga quanto cada função ganha e quanto se cobra por ela: o evento já nasce com os valores.',
      }}
      lista={lista}
      semAchados="Nenhum preço com esta busca."
      columns={colunas}
      getRowId={({ id }) => id}
      classeDaLinha={({ ativo }) => !ativo && 'apagado'}
    >
      {aberta && <JanelaDoPreco {...aberta} funcoes={funcoes} clientes={clientes} aoFechar={() => setAberta(null)} />}
    </TelaDeLista>
  )
}
