/*
 * Screen where the accountant imports the values the system already uses and checks them one by
 * one before publishing. LinhaDeBase reads the baseline batches, picks the current one and loads
 * its items and the options used for names; Conferencia then groups the items into three sections
 * and opens the checking window. Import goes through mudarRascunho, while publishing is left to
 * PreviaEEnvio. Editing and publishing are offered only while the batch is a draft.
 */
import { onde } from '@nuvem/cliente/banco'
import { useState } from 'react'
import { diaBr } from '@/data/calendario/textos'
import { agruparPor } from '@/data/empresa/agruparPor'
import { estadoDasLeituras } from '@/data/leituras/estado'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useArea } from '../../entrar/area'
import { AvisoDaCentral, BotaoDaCentral, useAcaoDaCentral } from '../../pecas/acoes'
import { useItensDoRascunho } from '../../pecas/itensDosLotes'
import { useDadosDaEmpresa } from '../../pecas/leituras'
import { LinkDaArea, TelaDaCentral, VazioDaCentral } from '../../pecas/TelaDaCentral'
import { type ItemDoLote, LOTES, type LoteDoContador } from '../../valores/tipos'
import { mudarRascunho } from '../chamadas'
import { useOpcoesDaEmpresa } from '../leiturasDaEmpresa'
import { AvisoDoLote, PreviaEEnvio } from '../lotes/PreviaEEnvio'
import { resumoDaLinhaDeBase } from '../textosDaPrevia'
import { emOrdem, faltaEscolher, type Nomes, nomesDe } from '../textosDoItem'
import { ConferirItemDaLinhaDeBase } from './ConferirItemDaLinhaDeBase'
import { ListaDaLinhaDeBase } from './ListaDaLinhaDeBase'

const AJUDA =
  'A importação só copia para um rascunho o que o sistema já usa. Confira cada item; o que ficar sem justificativa sai como herdado. O que um contador já decidiu fica de fora, e continua valendo. Quando o administrador aprovar a primeira linha de base, os campos fiscais do cliente travam.'

/**
 * Returns the index of the item's section in SECOES. A missing choice wins over the scope: a
 * contract item with nothing chosen goes to 0, and once it has a value it goes to 2, while a
 * company item with a value goes to 1.
 */
const secaoDo = (item: ItemDoLote) => (faltaEscolher(item) ? 0 : item.escopo.tipo === 'cnpj' ? 1 : 2)

/**
 * The position in this array is the number that secaoDo returns, so reordering or inserting a
 * section means changing that function too. Each entry is also spread into ListaDaLinhaDeBase as
 * its title, help and empty text.
 */
const SECOES = [
  {
    titulo: 'A escolher',
    ajuda: 'O sistema não tinha o valor, ou tinha mais de um. Sem ele, a linha de base não sai.',
    vazio: 'Nada a escolher.',
  },
  { titulo: 'Valores da empresa', ajuda: 'O que o sistema já usava.', vazio: 'O sistema não guardava nenhum.' },
  {
    titulo: 'Exceções de contrato',
    ajuda: 'Os contratos que diferem da empresa continuam como estão.',
    vazio: 'Nenhum contrato difere da empresa.',
  },
]

/**
 * Mounted with the batch id as key, so moving to another batch starts afresh and does not keep an
 * item of the previous one open.
 */
function Conferencia({ lote, itens, nomes }: { lote: LoteDoContador; itens: ItemDoLote[]; nomes: Nomes }) {
  const notify = useToast()
  // Holds the item being checked; null means the window is closed. Its chave also selects which of
  // the batch's origens are passed to the window.
  const [conferindo, setConferindo] = useState<ItemDoLote | null>(null)
  // Controls the check buttons, the wording of the link and the presence of PreviaEEnvio. A batch
  // waiting for approval or already published is shown for reading only.
  const pode = lote.situacao === 'rascunho'
  // The items are put in order before they are grouped. A section without items has no entry in
  // the map, so the lookup below falls back to an empty array and the section shows its empty
  // text.
  const porSecao = agruparPor(emOrdem(itens), secaoDo)
  return (
    <>
      <AvisoDoLote lote={lote} />
      {lote.situacao === 'publicado' && (
        <Aviso gravidade="certo" papel="status">
          Linha de base publicada em {diaBr(lote.publicadoEm ?? lote.atualizadoEm)}. Daqui em diante, cada valor se muda
          na tela dele.
        </Aviso>
      )}
      <p className="text-sm text-slate-600">
        {lote.resumo && `Na importação: ${resumoDaLinhaDeBase(lote.resumo)}. `}
        <LinkDaArea tela="publicacoes" filtro={{ lote: lote.id }}>
          {pode ? 'Tirar itens ou descartar' : 'Abrir a publicação'}
        </LinkDaArea>
      </p>
      {SECOES.map((secao, i) => (
        <ListaDaLinhaDeBase
          key={secao.titulo}
          {...secao}
          nomes={nomes}
          pode={pode}
          itens={porSecao.get(i as 0 | 1 | 2) ?? []}
          editar={setConferindo}
        />
      ))}
      {pode && <PreviaEEnvio lote={lote} nomes={nomes} />}
      {conferindo && (
        <ConferirItemDaLinhaDeBase
          item={conferindo}
          loteId={lote.id}
          origens={lote.origens?.[conferindo.chave]}
          aoFechar={() => setConferindo(null)}
          aoGuardar={rotulo => notify(`${rotulo}: guardado na linha de base.`)}
        />
      )}
    </>
  )
}

export function LinhaDeBase() {
  const { orgId, empresaId } = useArea()
  const lotes = useDadosDaEmpresa<LoteDoContador>(LOTES, orgId, empresaId, onde('origem', '==', 'linha_de_base'))
  // Undone batches do not count, and the newest of the rest is the current one. If the latest of
  // three was undone, the second is chosen; if all were undone, lote is undefined and the screen
  // offers the first import. filter has already made a new array, so sort does not disturb the one
  // in lotes.dados.
  const lote = lotes.dados
    .filter(({ situacao }) => situacao !== 'desfeito')
    .sort((a, b) => b.criadoEm.localeCompare(a.criadoEm))[0]
  // Hooks must run on every render, so this one is called even before there is a batch, with an
  // undefined id.
  const doLote = useItensDoRascunho(orgId, lote?.id)
  const opcoes = useOpcoesDaEmpresa()
  const { carregando, erro } = estadoDasLeituras(lotes, doLote, opcoes)
  const acao = useAcaoDaCentral()
  // While loading or after an error, a missing lote proves nothing. Without this condition the
  // screen would say that the company has no baseline before knowing it.
  const lida = !carregando && !erro

  async function importar() {
    const pergunta = 'Importar de novo? O que você já conferiu neste rascunho se perde.'
    // Only an existing draft has checks to lose, so only then is the question asked. With no
    // batch, or with a published one, the import starts at once.
    if (lote?.situacao === 'rascunho' && !(await pedirConfirmacao(pergunta, { confirmar: 'Importar' }))) return
    acao.rodar('importar', () => mudarRascunho({ acao: 'importar', orgId, empresaId }), 'importar a linha de base')
  }
  // One button for two places: the header when a batch exists, and the empty state when none does.
  // In the header it is left out while the batch waits for approval.
  const botao = (
    <BotaoDaCentral variant={lote ? 'neutral' : 'primary'} ocupado={!!acao.indo} onClick={importar}>
      {lote ? 'Importar de novo' : 'Importar o que o sistema já usa'}
    </BotaoDaCentral>
  )

  return (
    <TelaDaCentral
      tela="linha-de-base"
      ajuda={AJUDA}
      erro={erro}
      acoes={lote && lote.situacao !== 'aguardando_aprovacao' && botao}
    >
      <AvisoDaCentral tom="erro">{acao.erro}</AvisoDaCentral>
      {carregando && <Esqueleto linhas={5} altura="h-10" />}
      {lida && lote && <Conferencia key={lote.id} lote={lote} itens={doLote.itens} nomes={nomesDe(opcoes)} />}
      {lida && !lote && (
        <VazioDaCentral titulo="Esta empresa ainda não tem linha de base" acao={botao}>
          Traga o regime, as inscrições e as retenções que o cliente já usa. Nada muda até você enviar e o administrador
          aprovar.
        </VazioDaCentral>
      )}
    </TelaDaCentral>
  )
}
