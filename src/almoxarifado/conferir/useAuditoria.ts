/*
 * Holds the state of one audit and saves each step of it: opening, reading codes, transferring
 * goods found here, and closing. A reading is classified, shown at once and then saved; if a
 * reading of a known item is refused, it is taken back out. Goods registered elsewhere queue up in
 * deFora, and the screen is offered the first until it is transferred or left where it was.
 * Handlers take the current audit from a ref, because several may be waiting on writes at once.
 */
import { unirNaLista } from '@nuvem/cliente/banco'
import { useRef, useState } from 'react'
import { agoraEmISO } from '@/data/calendario/fuso'
import { criarComId } from '@/data/gravacao/itens'
import { gravarEmLote, type ItemDoLote } from '@/data/gravacao/lote'
import { novoDocumento } from '@/data/leituras/referencias'
import { comPontoFinal } from '@/data/texto/basico'
import { useAuth } from '@/sessao/contexto'
import { motivoDaRecusaDaAcao } from '../bens/acoes'
import { acharBemPeloCodigo } from '../bens/codigos'
import { type DadosDoEvento, montarEventoDoAtivo } from '../bens/montarEvento'
import { chaveDoEstadoDoBem, ondeEstaOBem } from '../bens/ondeEstaOBem'
import { agoraNaVidaDoBem } from '../bens/registrarEvento'
import { sinalizarLeitura } from '../dados/sinalDaLeitura'
import type { Ativo, AuditoriaDePosto, LeituraDaAuditoria } from '../tipos'
import {
  anotarLeitura,
  classificarLeitura,
  codigoDesconhecido,
  fecharAuditoria,
  type LugarDaAuditoria,
  lugarParaOBem,
  motivoParaNaoFecharAuditoria,
  novaAuditoria,
} from './auditoria'
import { recusaDaGravacao } from './recusaDaGravacao'

const AUDITORIAS = 'patrimonio_auditorias'

export interface RecadoDaAuditoria {
  texto: string
  tom: 'certo' | 'atencao'
}

/** Um bem que apareceu aqui e está registrado noutro lugar. */
export interface BemDeFora {
  /**
   * The item as it was when read, not as it is now; transferir compares the two.
   */
  ativo: Ativo
  onde: string
}

/** Mudado só de lugar, a ordem da assistência ficava aberta, e o que ela cobrou não se escrevia. */
const voltouSemOSaberem = (bem: Ativo): string =>
  `${bem.patrimonio} conferido. ${motivoDaRecusaDaAcao(bem, 'transferir')}`

/** A conferência de um lugar, leitura a leitura. */
export function useAuditoria(ativos: readonly Ativo[]) {
  const { ator } = useAuth()
  // As leituras chegam enquanto as anteriores ainda se gravam: todas acrescentam à mesma lista.
  const atual = useRef<AuditoriaDePosto | null>(null)
  const [auditoria, setAuditoria] = useState<AuditoriaDePosto | null>(null)
  const [recado, setRecado] = useState<RecadoDaAuditoria | null>(null)
  const [deFora, setDeFora] = useState<readonly BemDeFora[]>([])
  const [ocupado, setOcupado] = useState(false)

  // The ref changes immediately and the state on the next render. Setting only the state would let
  // a second quick reading build on an old list and lose the first.
  function trocar(nova: AuditoriaDePosto | null) {
    atual.current = nova
    setAuditoria(nova)
  }
  const certo = (texto: string) => setRecado({ texto, tom: 'certo' })
  const alertar = (texto: string) => setRecado({ texto, tom: 'atencao' })

  // Only prepares the event, under a new id of its own; nothing is stored until the item goes
  // through gravarEmLote.
  const acontecimento = (ativo: Ativo, dados: DadosDoEvento): ItemDoLote => ({
    name: 'ativos_eventos',
    id: novoDocumento('ativos_eventos').id,
    data: montarEventoDoAtivo(ativo, dados, ator, agoraNaVidaDoBem(ativo)),
    criar: true,
    semLog: true,
  })

  /** Junta ao que está guardado: o mesmo posto pode estar aberto em dois aparelhos de quem o confere. */
  const comLeituras = (id: string, leituras: readonly LeituraDaAuditoria[], mais: object = {}): ItemDoLote => ({
    name: AUDITORIAS,
    id,
    data: { ...mais, ...(leituras.length > 0 && { leituras: unirNaLista(...leituras) }) },
    atualizar: true,
    semLog: true,
  })

  // The audit appears on screen only once the write was not refused. A refusal leaves whatever was
  // there before and shows the reason.
  async function abrir(lugar: LugarDaAuditoria) {
    const { id } = novoDocumento(AUDITORIAS)
    const nova = novaAuditoria(ativos, lugar, ator, agoraEmISO())
    setOcupado(true)
    const recusa = await recusaDaGravacao(criarComId(AUDITORIAS, id, nova), `Conferência de ${lugar.nome}`)
    setOcupado(false)
    if (recusa) return alertar(`Não consegui abrir a conferência: ${recusa}.`)
    setRecado(null)
    trocar({ id, ...nova })
  }

  /** Responde se a leitura entrou. O bem é dado por visto na mesma gravação. */
  async function registrar(ativo: Ativo, leitura: LeituraDaAuditoria, observacao?: string): Promise<boolean> {
    const antes = atual.current
    if (!antes) return false
    const { patrimonio } = ativo
    const depois = anotarLeitura(antes, leitura)
    // anotarLeitura hands back the same object when the reading is already there, so identity is
    // the test for a repeat. Returning false keeps the caller from replacing this notice.
    if (depois === antes) {
      certo(`${patrimonio} já tinha sido conferido nesta auditoria.`)
      return false
    }
    trocar(depois)
    // A written-off item enters the audit's readings but gets no count event.
    const visto =
      leitura.situacao === 'baixado' ? [] : [acontecimento(ativo, { tipo: 'contagem', observacao: observacao ?? null })]
    const recusa = await recusaDaGravacao(
      gravarEmLote([comLeituras(antes.id, [leitura]), ...visto]),
      `${patrimonio}: conferido`,
    )
    if (!recusa) return true
    // The audit may have changed during the wait, so it is read again. If another is open, or
    // none, there is nothing to undo. Otherwise only this reading leaves: if A fails after B and C
    // were read, [A, B, C] becomes [B, C]. The match is by reference, so the list must hold the
    // very object passed in.
    const agora = atual.current
    if (agora?.id === antes.id) trocar({ ...agora, leituras: agora.leituras.filter(feita => feita !== leitura) })
    alertar(`Não deu para registrar ${patrimonio}: ${recusa}. Tente de novo.`)
    return false
  }

  async function ler(texto: string) {
    const aberta = atual.current
    if (!aberta || aberta.fechadaEm) return
    const achado = acharBemPeloCodigo(texto, ativos)
    const leitura = classificarLeitura(achado.bem?.id ?? null, ativos, aberta, agoraEmISO())
    // Signalled before any write, so the person scanning need not wait for the network. Only
    // 'confere' counts as good; an unknown code does not.
    sinalizarLeitura(leitura.situacao === 'confere')
    if (!achado.bem) {
      // There is no item to record an event for, so this path skips registrar and keeps the typed
      // code in the reading instead.
      const anotada = { ...leitura, codigo: codigoDesconhecido(texto) }
      const depois = anotarLeitura(aberta, anotada)
      if (depois === aberta) return alertar('Esta etiqueta desconhecida já está anotada nos inesperados.')
      trocar(depois)
      alertar(`${achado.motivo} Anotada nos inesperados.`)
      // Quem continua depois, ou noutro aparelho, também a vê. A que se recusar vai com o fechamento.
      await recusaDaGravacao(gravarEmLote([comLeituras(aberta.id, [anotada])]), 'Etiqueta sem cadastro')
      return
    }
    const { bem } = achado
    // The notices in these branches depend on registrar returning true, since on a repeat or a
    // refusal it has already shown its own.
    if (leitura.situacao === 'baixado') {
      if (await registrar(bem, leitura))
        alertar(`${bem.patrimonio} consta como BAIXADO e continua circulando. Avise a coordenação.`)
    } else if (leitura.situacao === 'outro-lugar') {
      const onde = leitura.onde ?? 'outro lugar'
      const nota = `encontrado na auditoria de ${aberta.postoNome}; estava registrado em ${onde}`
      if (!(await registrar(bem, leitura, nota))) return
      // Goods at the repair shop are never queued for transfer; the notice explains how they come
      // back.
      if (bem.estado === 'manutencao') return alertar(voltouSemOSaberem(bem))
      setRecado(null)
      setDeFora(outros => [...outros, { ativo: bem, onde }])
    } else if (await registrar(bem, leitura)) {
      if (bem.estado === 'manutencao') alertar(voltouSemOSaberem(bem))
      else certo(`${bem.patrimonio} conferido.`)
    }
  }

  // Quem lê depressa acha o segundo antes de responder pelo primeiro.
  const [oferecido = null] = deFora
  // Works on the queue as it is at that moment, so an item added meanwhile is kept.
  const passarAoProximo = () => setDeFora(([, ...outros]) => outros)

  /** O bem que apareceu aqui passa a ser daqui. */
  async function transferir() {
    const aberta = atual.current
    if (!aberta || !oferecido) return
    const { ativo, onde } = oferecido
    const agora = ativos.find(({ id }) => id === ativo.id)
    // O que se dava por perdido deixou de o estar com esta mesma leitura: só conta se mudou de lugar.
    const estado = ativo.estado === 'extraviado' && agora?.estado !== 'baixado' ? agora?.estado : ativo.estado
    // If the item moved since it was read, the offer is dropped and its present place shown. For
    // one read as lost, the present state is used on both sides, so only a move counts, unless it
    // is now written off. An item absent from the list skips this check.
    if (agora && chaveDoEstadoDoBem(agora) !== chaveDoEstadoDoBem({ ...ativo, estado })) {
      passarAoProximo()
      return alertar(`Um colega mexeu em ${ativo.patrimonio} entretanto. Agora: ${ondeEstaOBem(agora)}.`)
    }
    setOcupado(true)
    const evento = acontecimento(ativo, {
      tipo: 'transferencia',
      destino: lugarParaOBem(aberta),
      observacao: `encontrado na auditoria; estava registrado em ${onde}`,
      clienteId: aberta.clienteId,
    })
    const recusa = await recusaDaGravacao(gravarEmLote([evento]), `${ativo.patrimonio}: transferido`)
    setOcupado(false)
    // The offer stays at the head of the queue, so the same transfer can be tried again.
    if (recusa) return alertar(`Não consegui transferir: ${recusa}.`)
    passarAoProximo()
    certo(`${ativo.patrimonio} passou a responder por ${comPontoFinal(aberta.postoNome)}`)
  }

  async function fechar(observacao: string) {
    const aberta = atual.current
    if (!aberta) return
    const motivo = motivoParaNaoFecharAuditoria(aberta, ator)
    if (motivo) return alertar(motivo)
    const fechada = fecharAuditoria(aberta, ator, agoraEmISO(), observacao)
    const { fechadaEm, fechadaPorUid, fechadaPorNome, observacao: nota } = fechada
    setOcupado(true)
    // Sends the whole list of readings along with the closing fields, so an unknown label whose
    // own write was refused still gets in.
    const fim = comLeituras(fechada.id, fechada.leituras, {
      fechadaEm,
      fechadaPorUid,
      fechadaPorNome,
      observacao: nota,
    })
    const recusa = await recusaDaGravacao(gravarEmLote([fim]), `Conferência de ${aberta.postoNome}: fechada`)
    setOcupado(false)
    if (recusa) return alertar(`Não consegui fechar a auditoria: ${recusa}.`)
    setRecado(null)
    setDeFora([])
    // The closed audit stays on screen, and ler ignores further codes because fechadaEm is now
    // set.
    trocar(fechada)
  }

  return {
    auditoria,
    recado,
    deFora: oferecido,
    ocupado,
    abrir,
    ler,
    transferir,
    fechar,
    ficarOndeEstava: passarAoProximo,
    // Takes up an audit that already exists, without writing anything.
    continuar: (aberta: AuditoriaDePosto) => trocar(aberta),
    sair() {
      setRecado(null)
      setDeFora([])
      trocar(null)
    },
  }
}
