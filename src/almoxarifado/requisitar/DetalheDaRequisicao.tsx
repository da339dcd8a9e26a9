/*
 * Shows one requisition in a drawer and lets those who may act on it approve, refuse, cancel,
 * print or deliver it. The outer component reads the document and remounts the inner one when its
 * state or delivered amounts change, so typed quantities start again from current figures. A
 * single map of quantities serves two ends: approving sends it through chamarAlmoxarifado, and
 * delivering turns it into starting lines for NovoDocumento. Refusals and cancellations go through
 * JanelaDoMotivo, which asks for the reason.
 */
import { Printer } from 'lucide-react'
import { type ReactNode, useState } from 'react'
import { estaAtivaEm } from '@/cadastro/situacaoDaPessoa'
import { ehDiaIso } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { porQueNaoAparece } from '@/data/leituras/estado'
import { useDoc } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Gaveta } from '@/data/ui/janelas/Gaveta'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { useAuth } from '@/sessao/contexto'
import { atorPode, temPapel } from '@/sessao/permissoes/ator'
import { imprimirPapelDeLista } from '../contar/papelDeLista'
import type { CadastroDoAlmox } from '../dados/useCadastroDoAlmox'
import { CamposEmPares } from '../itens/CamposEmPares'
import { dataDoAlmox, dataHoraDoAlmox } from '../itens/textosDoItem'
import { type LinhaDoCarrinho, linhaNova } from '../movimentar/carrinho'
import { DetalheDoDocumento } from '../movimentar/DetalheDoDocumento'
import { NovoDocumento } from '../movimentar/NovoDocumento'
import { chamarAlmoxarifado } from '../saldos/chamarAlmoxarifado'
import { motivoParaNaoDecidir, problemaDaAprovacao } from '../saldos/decidirRequisicao'
import { nomeDoAlmoxarifado } from '../saldos/locais'
import { faltaEntregar, requisicaoAberta } from '../saldos/requisicao'
import { chaveDaLinha } from '../saldos/saldo'
import { apoioDoDestino } from '../saldos/textosDoDocumento'
import { rotuloDoMotivo } from '../saldos/vocabulario'
import type { RequisicaoDoAlmoxarifado } from '../tiposDoMaterial'
import { JanelaDoMotivo } from './JanelaDoMotivo'
import { LinhaDaRequisicaoAberta, type ModoDaRequisicao } from './LinhaDaRequisicaoAberta'
import { papelDeSeparacao } from './papelDeSeparacao'
import { ESTADOS_DA_REQUISICAO } from './requisicoes'

interface DocumentoAVer {
  id: string
  /** Acabou de ser gravado. */
  recem?: boolean
}

interface Props {
  id: string
  cadastro: CadastroDoAlmox
  aoFechar: () => void
}

export function DetalheDaRequisicao({ id, cadastro, aoFechar }: Props) {
  const { data: requisicao, carregando, erro, semCopia } = useDoc('almox_requisicoes', id)
  // O que já saiu muda o que se oferece entregar.
  const versao = requisicao?.linhas.map(({ atendida = 0 }) => atendida).join('|')
  // Held here and not in Requisicao because a delivery that changes atendida also changes the key
  // below. Requisicao then loses its state, while the document just opened stays on screen.
  const [documento, setDocumento] = useState<DocumentoAVer | null>(null)
  if (requisicao)
    return (
      <>
        <Requisicao
          key={`${requisicao.estado}|${versao}`}
          requisicao={requisicao}
          cadastro={cadastro}
          aoVerDocumento={setDocumento}
          aoFechar={aoFechar}
        />
        {documento && <DetalheDoDocumento {...documento} cadastro={cadastro} aoFechar={() => setDocumento(null)} />}
      </>
    )
  // Reached only when there is no document to show. One already at hand is drawn above even if the
  // reading is loading again or has failed, so a passing error does not take the requisition off
  // the screen.
  return (
    <Gaveta aberto titulo="Requisição" aoFechar={aoFechar}>
      {carregando ? (
        <Esqueleto linhas={6} />
      ) : (
        <Aviso papel="alert">
          {porQueNaoAparece(
            { erro, semCopia },
            'esta requisição',
            'Esta requisição não existe mais, ou não é de quem você atende.',
          )}
        </Aviso>
      )}
    </Gaveta>
  )
}

interface PropsDaRequisicao extends Omit<Props, 'id'> {
  requisicao: RequisicaoDoAlmoxarifado
  aoVerDocumento: (documento: DocumentoAVer) => void
}

function camposDaRequisicao(
  requisicao: RequisicaoDoAlmoxarifado,
  locais: CadastroDoAlmox['locais'],
): [string, ReactNode][] {
  // decisao and cancelada are empty until those steps happen, and their rows then carry no value.
  // The decision's label depends on estado: 'recusada' reads as a refusal and any other state as
  // an approval, so a 'parcial' requisition still names who approved it.
  const { estado, localId, solicitante, decisao, cancelada } = requisicao
  return [
    ['Pedida por', solicitante?.nome],
    ['Pedida em', dataHoraDoAlmox(requisicao.quando)],
    ['Precisa em', requisicao.precisaEm && dataDoAlmox(requisicao.precisaEm)],
    ['Sai de', nomeDoAlmoxarifado(localId, locais)],
    ['Motivo', rotuloDoMotivo('saida', requisicao.motivo)],
    [
      estado === 'recusada' ? 'Recusada por' : 'Aprovada por',
      decisao && `${decisao.nome}, ${dataHoraDoAlmox(decisao.em)}`,
    ],
    ['Por que se recusou', decisao?.observacao],
    ['Cancelada por', cancelada && `${cancelada.nome}, ${dataHoraDoAlmox(cancelada.em)}`],
    ['Por que se cancelou', cancelada?.motivo],
    ['Observação', requisicao.observacao],
  ]
}

/** O que vai para o formulário da saída, e quanto ainda se pode entregar de cada linha dele. */
interface Entrega {
  linhas: readonly LinhaDoCarrinho[]
  /**
   * Keyed by the chave of the cart line, not by chaveDaLinha of the requisition's line. If 6 are
   * still to be delivered and 2 were typed, the cart line starts at 2 and its ceiling here is 6.
   */
  teto: ReadonlyMap<string, number>
}

/**
 * Holds what is typed until it is approved or delivered. The quantities are taken from the props
 * once, on mount, so they are right only as long as the caller changes the key whenever estado or
 * atendida changes.
 */
function Requisicao({ requisicao, cadastro, aoVerDocumento, aoFechar }: PropsDaRequisicao) {
  const { ator } = useAuth()
  const notificar = useToast()
  const { id, numero, estado, destino, localId, linhas, solicitante, documentoIds = [] } = requisicao
  const { itensPorId, locais, saldos, tamanhosPorPessoa } = cadastro
  const cuida = !!ator && atorPode(ator, 'almoxEntregar')
  // Carries the reason this person may not decide, or a falsy value when they may. It is used
  // twice: to bring the mode down to 'ver', and as the notice that explains why the approval
  // buttons are missing.
  const naoDecide = motivoParaNaoDecidir(requisicao, {
    uid: ator?.uid ?? '',
    admin: !!ator && temPapel(ator, 'Admin'),
  })
  const aberta = requisicaoAberta(requisicao)
  // Only a destination of type 'pessoa' has a staff record to look up. The others pass null, since
  // the hook itself must run on each render.
  const { data: pessoa } = useDoc('funcionarios_quadro', destino.tipo === 'pessoa' ? destino.funcionarioId : null)
  // Stays false until the person's record has been read, and on a closed requisition. When true it
  // removes the approve and deliver buttons, while refusing, cancelling and printing remain as
  // they were.
  const jaSaiu = aberta && !!pessoa && !estaAtivaEm(pessoa)
  const esperaDecisao = estado === 'aguardando'
  // Decides what the rows and the footer offer. Without the permission, or once closed, it is
  // 'ver'. A waiting requisition gives 'aprovar' unless naoDecide holds a reason, and any other
  // open state gives 'entregar'.
  const modo: ModoDaRequisicao =
    !cuida || !aberta ? 'ver' : esperaDecisao ? (naoDecide ? 'ver' : 'aprovar') : 'entregar'

  // Starts each line at what is still to be delivered, with 0 as the floor. null means the field
  // was emptied, which is not the same as 0: approval stops on null but accepts 0 as taking the
  // item out. Two lines with the same item and size would share one entry.
  const [quantidades, setQuantidades] = useState<ReadonlyMap<string, number | null>>(
    () => new Map(linhas.map(linha => [chaveDaLinha(linha), Math.max(0, faltaEntregar(linha))])),
  )
  const [devolucoes, setDevolucoes] = useState<ReadonlyMap<string, string>>(new Map())
  const [pedindoMotivo, setPedindoMotivo] = useState<'recusar' | 'cancelar' | null>(null)
  const [entregando, setEntregando] = useState<Entrega | null>(null)
  const { gravar, gravando } = useGravacao({ frase: erro => (erro as Error).message })

  // An emptied field counts as 0 here, so for a delivery a blank line is simply left out and
  // raises no complaint.
  const agora = (linha: (typeof linhas)[number]) => quantidades.get(chaveDaLinha(linha)) ?? 0
  const aEntregar = linhas.filter(linha => agora(linha) > 0)
  // Holds one entry per line under its chaveDaLinha, plus 'nada' for the delivery as a whole. Only
  // lines with something to deliver are checked, so a past return date on a line at 0 does not get
  // in the way.
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() => ({
    ...Object.fromEntries(
      aEntregar.map(linha => {
        const dia = devolucoes.get(chaveDaLinha(linha))
        // Having no date is fine, and today still passes; yesterday, or text that is not an ISO
        // day, gets the message. Comparing as text works because ISO days sort in date order,
        // which holds only for well-formed ones.
        return [chaveDaLinha(linha), !!dia && (!ehDiaIso(dia) || dia < hoje()) && 'O dia da devolução já passou.']
      }),
    ),
    nada: !aEntregar.length && 'Diga quanto se entrega de ao menos um item.',
  }))

  // Approves the amounts on screen. Blank fields and then the approval as a whole are checked
  // before anything is sent. The typed quantities are not reset afterwards: a new estado in the
  // reading changes the key and remounts this component.
  async function aprovar() {
    // Has to come before the list is built, because the ?? 0 there would turn a blank field into 0
    // and drop the item without anyone having said so.
    const emBranco = linhas.find(linha => quantidades.get(chaveDaLinha(linha)) === null)
    if (emBranco) return notificar(`Diga quanto se aprova de ${emBranco.nome}; 0 tira o item.`, 'error')
    const aprovadas = linhas.map(({ itemId, tamanho }) => ({
      itemId,
      tamanho,
      quantidade: quantidades.get(chaveDaLinha({ itemId, tamanho })) ?? 0,
    }))
    // Checks the lines as they would stand once approved. aprovadas was mapped from linhas, so
    // index i is the same line in both and the ! holds.
    const problema = problemaDaAprovacao(linhas.map((linha, i) => ({ ...linha, aprovada: aprovadas[i]!.quantidade })))
    if (problema) return notificar(problema, 'error')
    await gravar(async () => {
      await chamarAlmoxarifado({
        acao: 'requisicaoDecidir',
        requisicaoId: id,
        decisao: 'aprovar',
        observacao: null,
        aprovadas,
      })
      return `Requisição ${numero} aprovada: o material está reservado.`
    })
  }

  // Records nothing by itself: it prepares the lines and opens NovoDocumento, where the delivery
  // is completed. Errors in the dates or an empty delivery stop it first.
  function entregar() {
    if (cobrarErros()) return
    const contexto = { tipo: 'saida' as const, destino, hoje: hoje(), saldos, tamanhosPorPessoa }
    const teto = new Map<string, number>()
    const noCarrinho = aEntregar.flatMap((linha): LinhaDoCarrinho | [] => {
      const item = itensPorId.get(linha.itemId)
      // linhaNova needs the catalogue item, so a line whose item is not there stays out; flatMap
      // turns the empty array into no line at all.
      if (!item) return []
      const devolverAte = devolucoes.get(chaveDaLinha(linha))
      // The typed date is spread last, and only when filled in, so a blank one leaves in place
      // whatever linhaNova set.
      const nova = { ...linhaNova(item, linha.tamanho, agora(linha), contexto), ...(devolverAte && { devolverAte }) }
      teto.set(nova.chave, faltaEntregar(linha))
      return nova
    })
    setEntregando({ linhas: noCarrinho, teto })
  }

  function imprimirListaDeSeparacao() {
    // A failure to print comes back as text and not as an exception, so it has to be checked here
    // to reach the user.
    const problema = imprimirPapelDeLista(papelDeSeparacao(requisicao, { itensPorId, locais }))
    if (problema) notificar(problema, 'error')
  }

  // Covers all the lines, including those left out of this delivery, and holds what is still owed
  // instead of what was typed. Its keys come from chaveDaLinha, unlike those of teto, so the two
  // maps cannot be swapped.
  const reserva = new Map(linhas.map(linha => [chaveDaLinha(linha), faltaEntregar(linha)]))
  return (
    <Gaveta
      aberto
      titulo={numero}
      subtitulo="Requisição de material"
      largura="max-w-[44rem]"
      salvando={gravando}
      aoFechar={aoFechar}
      rodape={
        <>
          {aberta && (cuida || solicitante?.uid === ator?.uid) && (
            <Botao variante="fantasma" className="mr-auto" onClick={() => setPedindoMotivo('cancelar')}>
              Cancelar a requisição
            </Botao>
          )}
          {aberta && (
            <Botao variante="secundario" icone={<Printer aria-hidden size={16} />} onClick={imprimirListaDeSeparacao}>
              Lista de separação
            </Botao>
          )}
          {modo === 'aprovar' && (
            <>
              <Botao variante="secundario" disabled={gravando} onClick={() => setPedindoMotivo('recusar')}>
                Recusar
              </Botao>
              {!jaSaiu && (
                <Botao disabled={gravando} onClick={aprovar}>
                  Aprovar
                </Botao>
              )}
            </>
          )}
          {modo === 'entregar' && !jaSaiu && <Botao onClick={entregar}>Entregar</Botao>}
        </>
      }
    >
      <div className="flex flex-col gap-4">
        {jaSaiu && <Aviso>Esta pessoa já saiu da empresa.</Aviso>}
        {cuida && esperaDecisao && naoDecide && <Aviso gravidade="info">{naoDecide}</Aviso>}
        <div>
          <span className="flex flex-wrap gap-1.5">
            <Selo tom={ESTADOS_DA_REQUISICAO[estado].tom}>{ESTADOS_DA_REQUISICAO[estado].rotulo}</Selo>
            {requisicao.prioridade === 'urgente' && <Selo tom="grave">Urgente</Selo>}
          </span>
          <p className="mt-1 font-semibold break-words text-slate-900">{destino.nome || '—'}</p>
          <p className="text-sm text-slate-600">{apoioDoDestino(destino)}</p>
        </div>
        <ul aria-label="Itens da requisição" className="divide-y divide-slate-100 border-y border-slate-200">
          {linhas.map(linha => {
            // The same key finds the quantity, the return date and the error of this row. The
            // handlers copy the map before setting the value, because React skips the update when
            // it receives the same reference.
            const chave = chaveDaLinha(linha)
            return (
              <LinhaDaRequisicaoAberta
                key={chave}
                linha={linha}
                estado={estado}
                localId={localId}
                cadastro={cadastro}
                modo={modo}
                quantidade={quantidades.get(chave) ?? null}
                aoMudar={nova => setQuantidades(new Map(quantidades).set(chave, nova))}
                devolverAte={devolucoes.get(chave) ?? ''}
                aoMudarADevolucao={dia => setDevolucoes(new Map(devolucoes).set(chave, dia))}
                erroNaDevolucao={erros[chave]}
              />
            )
          })}
        </ul>
        <CamposEmPares campos={camposDaRequisicao(requisicao, locais)} />
        {documentoIds.length > 0 && (
          <div className="flex flex-wrap gap-2">
            {documentoIds.map((um, i) => (
              <Botao key={um} variante="escritorio" onClick={() => aoVerDocumento({ id: um })}>
                Ver a {i + 1}ª entrega
              </Botao>
            ))}
          </div>
        )}
      </div>
      {pedindoMotivo && (
        <JanelaDoMotivo requisicao={requisicao} como={pedindoMotivo} aoFechar={() => setPedindoMotivo(null)} />
      )}
      {entregando && (
        <NovoDocumento
          tipo="saida"
          cadastro={cadastro}
          inicio={{ localId, destino, linhas: entregando.linhas, motivo: requisicao.motivo ?? 'requisicao' }}
          atendimento={{ requisicaoId: id, reserva, teto: entregando.teto }}
          aoFechar={() => setEntregando(null)}
          aoGravar={({ id: feito }) => {
            // Closes the form and then hands the new document to the outer component, with recem
            // marking it as just saved. It is renamed feito because id already means the
            // requisition in this scope.
            setEntregando(null)
            aoVerDocumento({ id: feito, recem: true })
          }}
          aoFicarNaFila={() => setEntregando(null)}
        />
      )}
    </Gaveta>
  )
}
