/*
 * Screen of a single batch: its items, what can still be done with it and where to continue.
 * LoteAberto reads the batch, its items and the options, and hands them to Conteudo once all are
 * ready. From there the situation decides the rest: a draft can lose items, be discarded or be
 * published through PreviaEEnvio, and a published batch can be undone through Desfazer. A batch
 * that itself undoes another shows neither its items nor the undo button.
 */
import { dataHoraBrAs } from '@/data/calendario/textos'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { BotaoRemover } from '@/data/ui/formulario/linhas'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { ComApoio } from '@/data/ui/listas/ComApoio'
import { type Coluna, DataTable } from '@/data/ui/listas/DataTable'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { catalogoDasTelas } from '../../catalogo'
import { useArea } from '../../entrar/area'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../../pecas/acoes'
import { useItensDoRascunho } from '../../pecas/itensDosLotes'
import { useDocDaCentral } from '../../pecas/leituras'
import { LinkDaArea, LinkDaFonte, TelaDaCentral, VazioDaCentral } from '../../pecas/TelaDaCentral'
import { type ItemDoLote, LOTES, type LoteDoContador } from '../../valores/tipos'
import { mudarRascunho } from '../chamadas'
import { SeloDoLote } from '../ListaDeLotes'
import { useOpcoesDaEmpresa } from '../leiturasDaEmpresa'
import type { OpcoesDaEmpresa } from '../opcoes'
import { emOrdem, type Nomes, nomesDe, quandoEOnde, valorDoItem } from '../textosDoItem'
import { Desfazer } from './Desfazer'
import { AvisoDoLote, PreviaEEnvio } from './PreviaEEnvio'

/**
 * Screens from which a value can be added to a draft, in the order of the links. The literal types
 * let each name index catalogoDasTelas.
 */
const SECOES = ['empresas', 'tributos', 'retencoes', 'servicos', 'folha', 'contratos', 'contas'] as const

/**
 * A function instead of a constant because the labels of keys and scopes depend on the options
 * loaded for the company.
 */
const colunasDosItens = (nomes: Nomes): Coluna<ItemDoLote>[] => [
  {
    key: 'chave',
    header: 'Informação',
    render: ({ chave, justificativa, fonte }) => (
      <ComApoio apoio={[justificativa, fonte && <LinkDaFonte url={fonte.url}>Fonte</LinkDaFonte>]}>
        <span className="whitespace-normal">{nomes.chave(chave)}</span>
      </ComApoio>
    ),
  },
  { key: 'valor', header: 'Valor', render: valorDoItem },
  {
    key: 'vigencia',
    header: 'Vale',
    render: item => <span className="whitespace-normal">{quandoEOnde(item, nomes)}</span>,
  },
]

/**
 * The order of the checks matters. An undo request points to the publication it concerns whatever
 * its situation; after that only drafts have somewhere to continue. Returning null leaves the
 * surrounding paragraph empty, and its class then hides it.
 */
function OndeContinuar({ lote }: { lote: LoteDoContador }) {
  if (lote.desfazLoteId)
    return (
      <LinkDaArea tela="publicacoes" filtro={{ lote: lote.desfazLoteId }}>
        Ver a publicação de que este pedido trata
      </LinkDaArea>
    )
  if (lote.situacao !== 'rascunho') return null
  // A baseline draft is continued on its own screen, so the links to the other sections are not
  // offered for it.
  if (lote.origem === 'linha_de_base') return <LinkDaArea tela="linha-de-base">Conferir na linha de base</LinkDaArea>
  // Each link carries the batch id as a filter, so the target screen knows which draft the person
  // came from.
  return (
    <>
      Acrescentar de:
      {SECOES.map(tela => (
        <LinkDaArea key={tela} tela={tela} filtro={{ lote: lote.id }}>
          {catalogoDasTelas[tela].titulo}
        </LinkDaArea>
      ))}
    </>
  )
}

interface Props {
  lote: LoteDoContador
  itens: ItemDoLote[]
  opcoes: OpcoesDaEmpresa
  voltar: () => void
}

/**
 * Expects a batch and items that have finished loading. The preview is shown only for a draft with
 * at least one item; an empty draft can still be discarded.
 */
function Conteudo({ lote, itens, opcoes, voltar }: Props) {
  const { orgId } = useArea()
  const { indo, erro, rodar } = useAcaoDaCentral()
  const nomes = nomesDe(opcoes)
  const rascunho = lote.situacao === 'rascunho'
  // The part shared by the discard and remove requests; each adds its own acao.
  const pedido = { orgId, loteId: lote.id }

  async function descartar() {
    const mensagem = 'O que está nele se perde. Nada do que já foi publicado muda.'
    if (
      !(await pedirConfirmacao({ titulo: 'Descartar este rascunho?', mensagem, tom: 'perigo', confirmar: 'Descartar' }))
    )
      return
    // Goes back to the list only when rodar reports success. After a failure the screen stays
    // where it is, with the error shown above the table.
    if (await rodar('descartar', () => mudarRascunho({ ...pedido, acao: 'descartar' }), 'descartar o rascunho'))
      voltar()
  }
  // Added to the table only for drafts, so the items of a published or waiting batch have no
  // remove button.
  const tirar: Coluna<ItemDoLote> = {
    key: 'tirar',
    header: '',
    align: 'right',
    // The item id serves as the name of the running action. While indo holds any name, all the
    // remove buttons are disabled, so two removals do not overlap; the discard button looks busy
    // only when the name is 'descartar'.
    render: ({ id, chave }) => (
      <BotaoRemover
        rotulo="Tirar"
        aria-label={`Tirar ${nomes.chave(chave)} do rascunho`}
        disabled={!!indo}
        onClick={() => rodar(id, () => mudarRascunho({ ...pedido, acao: 'remover', itemId: id }), 'tirar do rascunho')}
      />
    ),
  }

  return (
    <>
      <div className="-mb-4">
        <CabecalhoDoCartao
          apoio={[`Última mudança em ${dataHoraBrAs(lote.atualizadoEm)}`, lote.justificativa]
            .filter(Boolean)
            .join(' · ')}
          acoes={
            rascunho && (
              <BotaoDaCentral variant="neutral" ocupado={indo === 'descartar'} onClick={descartar}>
                Descartar o rascunho
              </BotaoDaCentral>
            )
          }
        >
          {lote.titulo} <SeloDoLote lote={lote} />
        </CabecalhoDoCartao>
      </div>
      <AvisoDoLote lote={lote} />
      <AvisoDaCentral tom="erro">{erro}</AvisoDaCentral>
      {!lote.desfazLoteId && (
        <DataTable
          columns={[...colunasDosItens(nomes), ...(rascunho ? [tirar] : [])]}
          data={emOrdem(itens)}
          getRowId={({ id }) => id}
          emptyMessage="Este rascunho ainda está vazio."
        />
      )}
      <p className="flex flex-wrap gap-x-3 gap-y-1 text-sm text-slate-600 empty:hidden">
        <OndeContinuar lote={lote} />
      </p>
      {rascunho && itens.length > 0 && <PreviaEEnvio lote={lote} nomes={nomes} />}
      {lote.situacao === 'publicado' && !lote.desfazLoteId && (
        <Desfazer lote={lote} nomes={nomes} contratos={opcoes.contratos} />
      )}
    </>
  )
}

export function LoteAberto({ loteId, voltar }: { loteId: string; voltar: () => void }) {
  const { orgId, empresaId } = useArea()
  const leitura = useDocDaCentral<LoteDoContador>(orgId, LOTES, loteId)
  // The id comes from the address and may belong to another company of the same organisation. Such
  // a batch is treated as absent: its items are not requested, and the screen says that this
  // company does not have it.
  const lote = leitura.dado?.empresaId === empresaId ? leitura.dado : null
  const doLote = useItensDoRascunho(orgId, lote?.id)
  const opcoes = useOpcoesDaEmpresa()
  // The three reads count as one, so the content does not appear with items but without the names
  // that describe them.
  const { carregando, erro } = estadoDasLeituras(leitura, doLote, opcoes)
  return (
    <TelaDaCentral tela="publicacoes" erro={erro} acoes={<LinkDaArea tela="publicacoes">Voltar à lista</LinkDaArea>}>
      {carregando && <Esqueleto linhas={5} altura="h-10" />}
      {!carregando && !erro && !lote && <VazioDaCentral titulo="Esta empresa não tem esta publicação" />}
      {!carregando && !erro && lote && <Conteudo lote={lote} itens={doLote.itens} opcoes={opcoes} voltar={voltar} />}
    </TelaDaCentral>
  )
}
