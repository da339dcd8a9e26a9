/*
 * Shows, for each closed payroll on screen, a card that takes its cost to accounts payable.
 * `LoteDaFolha` finds the closings and the signed-in person, and `Lote` combines the saved batch,
 * the expected expenses and what the books hold to choose the texts and buttons. The actions and
 * their state come from `useLoteDaFolha`, and the outcome of a launch is listed by `Quadro`.
 * Preparing and launching are separate steps with separate permissions.
 */
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { Aviso, ListaDeAvisos } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Botao } from '@/data/ui/pagina/Botao'
import { lancaDespesas } from '@/financeiro/direitos'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Ator } from '@/sessao/permissoes/ator'
import type { ContextoDaFolha } from '../calculo/contexto'
import { cuidaDaFolha, fechaAFolha } from '../direitos'
import type { FolhaFechada } from '../folhaFechada'
import { fechamentosNaTela } from '../previa/fechamentosNaTela'
import type { Previa } from '../previa/tipos'
import type { QuadroDoLancamento } from './lancarNoContasAPagar'
import { conferirPedidoDaFolha, mudouDepoisDeLancada, pedidoDaFolhaParado, textoDoPedidoDaFolha } from './pedidoDaFolha'
import { useLoteDaFolha } from './useLoteDaFolha'

/**
 * A preview can hold several closings, and each gets its own card and its own batch state. The
 * owner's name enters the title only when there is one to tell them apart.
 */
export function LoteDaFolha({ previa }: { previa: Previa }) {
  const { ator } = useAuth()
  if (!ator) return null
  return fechamentosNaTela(previa).map(({ fechada, deQuem }) => (
    <Lote
      key={fechada.id}
      fechada={fechada}
      ator={ator}
      contexto={previa.contexto}
      titulo={`Contas a Pagar${deQuem ? ` — ${deQuem}` : ''}`}
    />
  ))
}

/**
 * A `parada` comes first, as the reason that stopped the launch, followed by the blocked lines and
 * then by the plain notices.
 */
const Quadro = ({ parada, travadas, avisos }: QuadroDoLancamento) => (
  <ListaDeAvisos aVista={5}>
    {[...(parada ? [parada] : []), ...travadas].map(frase => (
      <Aviso key={frase} gravidade="impede" className="whitespace-pre-line">
        {frase}
      </Aviso>
    ))}
    {avisos.map(frase => (
      <Aviso key={frase}>{frase}</Aviso>
    ))}
  </ListaDeAvisos>
)

interface Props {
  titulo: string
  contexto: ContextoDaFolha
  fechada: FolhaFechada
  ator: Ator
}

function Lote({ titulo, contexto, fechada, ator }: Props) {
  const { lote, ponte, nosLivros, erro, ocupado, quadro, preparar, cancelar, lancar } = useLoteDaFolha(
    contexto,
    fechada,
  )
  // The error is tested before the missing `ponte`, otherwise a failed read would leave the card
  // blank without a word.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler o lote da folha')} />
  if (!ponte) return null

  const { podeLancar, divergiu, texto } = conferirPedidoDaFolha(lote, ponte)
  const temContas = ponte.despesas.length > 0
  // Without expenses nobody gets a button, whatever their rights.
  const prepara = temContas && fechaAFolha(ator)
  // Launching takes both the payroll right and the right to enter expenses. Someone with only the
  // first still sees the card.
  const lanca = temContas && cuidaDaFolha(ator) && lancaDespesas(ator)
  const preparado = lote?.estado === 'preparado'
  const lancado = lote?.estado === 'lancado'
  // Quem lê o Contas a Pagar vê o que está lá; aos outros, só o lote diz se a folha foi lançada.
  const mudouDepois = !nosLivros && mudouDepoisDeLancada(lote, fechada)
  // With the books at hand, preparing is offered when they disagree and no batch is waiting.
  // Without them the batch decides: none yet gives true, 'lancado' with an unchanged payroll gives
  // false, and 'lancado' with a later change gives true again.
  const porPreparar = nosLivros ? !nosLivros.confere && !preparado : mudouDepois || !(preparado || lancado)
  // The text of the full check goes to whoever can launch, or to everyone when the batch diverges
  // or there is nothing to launch. Others read only the state of the batch.
  const doLote = lanca || divergiu || !temContas ? texto : textoDoPedidoDaFolha(lote)
  // Left empty when another notice already tells the story: the change after launching, or the
  // books with no batch waiting.
  const situacao = mudouDepois || (nosLivros && !preparado) ? '' : doLote
  // The first-launch wording needs a batch that can be launched and no entries read from the
  // books. Every other case reads as a relaunch.
  const rotuloDeLancar = podeLancar && !nosLivros ? 'Lançar no Contas a Pagar' : 'Relançar'
  return (
    <section aria-label={titulo} className="cartao grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center justify-between gap-x-4 gap-y-2">
        <div className="min-w-0 flex-1 basis-80">
          <h3 className="text-sm font-semibold text-slate-900">{titulo}</h3>
          <p className="mt-0.5 text-xs text-slate-600">
            O custo desta folha dá {pluralizar(ponte.despesas.length, 'lançamento', 'lançamentos')} por posto e
            categoria: <span className="tabular-nums">{formatarCentavos(ponte.totalCentavos)}</span>.
          </p>
        </div>
        <div className="flex flex-wrap items-center gap-2">
          {prepara && preparado && (
            <Botao variante="fantasma" disabled={ocupado} onClick={cancelar}>
              Cancelar o pedido
            </Botao>
          )}
          {prepara && (divergiu || porPreparar) && (
            <Botao variante="secundario" disabled={ocupado} onClick={preparar}>
              {lote ? 'Preparar de novo' : 'Preparar o lote'}
            </Botao>
          )}
          {lanca && (
            <Botao variante={preparado ? 'primario' : 'secundario'} disabled={ocupado} onClick={lancar}>
              {ocupado ? 'Aguarde…' : rotuloDeLancar}
            </Botao>
          )}
        </div>
      </div>
      {nosLivros && <Aviso gravidade={nosLivros.confere ? 'certo' : 'atencao'}>{nosLivros.texto}</Aviso>}
      {situacao && (
        <Aviso
          gravidade={lancado ? 'certo' : divergiu || pedidoDaFolhaParado(lote, contexto.hoje) ? 'atencao' : 'info'}
        >
          {situacao}
        </Aviso>
      )}
      {mudouDepois && (
        <Aviso>A folha mudou depois de o lote ser lançado: prepare de novo, para o Financeiro relançar.</Aviso>
      )}
      {quadro && <Quadro {...quadro} />}
      {!lancado &&
        !nosLivros &&
        ponte.avisos.map(aviso => (
          <p key={aviso} className="text-xs text-slate-600">
            {aviso}
          </p>
        ))}
    </section>
  )
}
