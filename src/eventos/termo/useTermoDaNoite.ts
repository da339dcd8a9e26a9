/*
 * Loads the service term of one event and carries out what a screen can do with it: print it, send
 * signing links, sign for the venue or the company, and void a signature. The signing and voiding
 * actions run inside `gravar`, call `acaoDoTermo` with a `pedido` whose `acao` picks the
 * operation, and then reload, so `termo` follows what the server holds. Saving a default signature
 * takes two steps joined by `desenho`: `guardarPadrao` fills it and `aoDesenhar` receives the
 * drawing. A venue signature is followed by an attempt to bill the event.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { useCallback, useEffect, useState } from 'react'
import { copiarQuandoChegar } from '@/data/aparelho/copiar'
import { entregarTexto } from '@/data/aparelho/entregarTexto'
import { agoraEmISO } from '@/data/calendario/fuso'
import { diaBr } from '@/data/calendario/textos'
import { setItem } from '@/data/gravacao/itens'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { pedirConfirmacao, pedirTexto } from '@/data/ui/janelas/perguntas'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { mudaOsAjustes } from '../direitos'
import { mensagemDoFaturamentoAssinado } from '../faturas/faturamentoAssinado'
import { linkDoTermo, mensagemDoLinkDoTermo } from '../noite/mensagens'
import { useEventosConfig } from '../noite/useEventosConfig'
import type { AssinaturaDaCasa, AssinaturaDaEmpresaNoTermo, Evento } from '../tipos'
import { oQueLeuNo, type TermoDoEvento } from './dadosDoTermo'
import { entregarLinkDaEmpresa } from './entregarLinkDaEmpresa'
import type { QuemAssinaPelaEmpresa } from './FormularioDaAssinaturaDaEmpresa'
import { imprimirTermo } from './papelDoTermo'

/**
 * `typeof import(...)` is erased at compile time: the call gets the server function's types
 * without the module being bundled here.
 */
const acaoDoTermo = noServidor<typeof import('./servidor/acaoDoTermo.funcao')>('acaoDoTermo')
const faturarEventoAssinado =
  noServidor<typeof import('../faturas/servidor/faturarEventoAssinado.funcao')>('faturarEventoAssinado')

/**
 * Derived from the server function's parameter, so a change to its actions or fields is checked in
 * each call below.
 */
type Pedido = Parameters<typeof acaoDoTermo>[0]['pedido']

/**
 * Rows without a value are left out: with no date and no signer, only Local remains.
 */
const detalhesDa = (evento: Evento, assinadoPor?: string) => [
  { rotulo: 'Local', valor: evento.localNome },
  ...(evento.data ? [{ rotulo: 'Data do evento', valor: diaBr(evento.data) }] : []),
  ...(assinadoPor ? [{ rotulo: 'Assinado por', valor: assinadoPor }] : []),
]

/**
 * Both voiding flows stop when this returns nothing, so neither sends a request without a reason.
 */
const pedirMotivo = (evento: Evento, nome: string, titulo: string, mensagem: string) =>
  pedirTexto({
    titulo,
    tom: 'perigo',
    mensagem,
    detalhes: detalhesDa(evento, nome),
    aviso: 'A assinatura antiga não é apagada: vira histórico no evento, junto com o motivo e o seu nome.',
    rotulo: 'Motivo da anulação',
    ajuda: 'Obrigatório — fica registrado no evento.',
    minimo: 5,
    confirmar: 'Anular a assinatura',
  })

/**
 * `casa` signs the term for the venue; `padrao` stores the company default and then signs with it.
 */
type QuemDesenha = { ponta: 'casa' | 'padrao'; nome: string; cargo: string; documento: string }

/** O termo de uma noite e o que se faz com ele: mandar, assinar pelas duas pontas e anular. */
export function useTermoDaNoite(evento: Evento) {
  const { ator } = useAuth()
  const { cfg } = useEventosConfig()
  const notify = useToast()
  const [termo, setTermo] = useState<TermoDoEvento | null>(null)
  const [falha, setFalha] = useState('')
  // Cleared here only after a successful signature, so a failed attempt keeps the signer's
  // details.
  const [desenho, setDesenho] = useState<QuemDesenha | null>(null)
  const { gravar, gravando } = useGravacao()
  const eventoId = evento.id
  const orgId = ator?.orgId ?? ''

  // Rejects on failure, unlike `carregar`. The assertions rely on the `ler` action answering with
  // a `termo`.
  const ler = useCallback(async () => {
    const { termo: lido } = await acaoDoTermo({ eventoId, pedido: { acao: 'ler' } })
    setTermo(lido!)
    return lido!
  }, [eventoId])
  // A read failure ends up in `falha` instead of being thrown, so a failed reload after a
  // signature does not make the signature itself look failed.
  const carregar = useCallback(async () => {
    await ler().catch(erro => setFalha(mensagemDeErro(erro, 'abrir o termo')))
  }, [ler])
  // Runs on mount and when `eventoId` changes. Without the `useCallback` chain, each render would
  // make a new `carregar` and the effect would fetch again without end.
  useEffect(() => {
    void carregar()
  }, [carregar])

  // If the server call throws, the reload and the success text are skipped. Callers treat a falsy
  // result as not done.
  const agir = (pedido: Pedido, feito: string, oQueSeFazia: string) =>
    gravar(async () => {
      await acaoDoTermo({ eventoId, pedido })
      await carregar()
      return feito
    }, oQueSeFazia)

  // Hands over the reader itself, not the `termo` in state, which may be older.
  const imprimir = () => gravar(() => imprimirTermo(ler, { duasVias: true }), 'abrir o termo')

  const mandarACasa = () =>
    gravar(async () => {
      const { localNome, data } = evento
      // Passed on while still pending: browsers may tie clipboard access to the click, and waiting
      // for the server first could use that up.
      const texto = acaoDoTermo({ eventoId, pedido: { acao: 'linkDaCasa' } }).then(({ token = '' }) =>
        mensagemDoLinkDoTermo({ localNome, data, orgId, eventoId, token }),
      )
      const como = await entregarTexto(texto, 'Termo de execução do serviço')
      return como === 'copiado' ? 'Link de assinatura copiado! Cole no WhatsApp do responsável da casa.' : ''
    }, 'gerar ou copiar o link')

  const mandarAEmpresa = () =>
    gravar(() => {
      const { localNome, data } = evento
      // Also handed over unresolved. The company name comes from the last loaded `termo`, and is
      // blank if none has loaded.
      const link = acaoDoTermo({ eventoId, pedido: { acao: 'linkDaEmpresa' } })
      return entregarLinkDaEmpresa({ empresa: termo?.emissora.nome ?? '', localNome, data, orgId, eventoId }, link)
    }, 'gerar o link')

  async function assinarComPadrao() {
    const padrao = cfg.assinaturaEmpresa
    // Without a stored drawing nobody reaches the confirmation: those who may change settings go
    // on to create the default, and the others get an error.
    if (!padrao?.rubricaDataUrl) {
      // Antes de desenhar: o servidor recusaria o que a pessoa acabou de assinar.
      if (ator && mudaOsAjustes(ator)) return guardarPadrao()
      return notify(
        'A empresa ainda não tem assinatura-padrão, e quem a guarda é a operação, o RH ou um administrador. Use “Assinar agora”.',
        'error',
      )
    }
    const sim = await pedirConfirmacao({
      titulo: 'Assinar o termo pela empresa?',
      tom: 'info',
      mensagem: 'A assinatura-padrão da empresa entra no termo, e a via da casa sai com os dois lados assinados.',
      detalhes: [
        ...detalhesDa(evento),
        { rotulo: 'Assina como', valor: [padrao.nome, padrao.cargo].filter(Boolean).join(' · ') },
      ],
      confirmar: 'Assinar o termo',
    })
    const feito = 'Termo assinado pela empresa ✔ — a via da casa sai com os dois lados.'
    if (sim) await agir({ acao: 'assinarComPadrao' }, feito, 'assinar pela empresa')
  }

  // Asks for name and job, then opens the drawing. Nothing is stored until `aoDesenhar` gets the
  // result.
  async function guardarPadrao() {
    const nome = await pedirTexto({
      titulo: 'Quem assina pela empresa',
      tom: 'info',
      mensagem:
        'Esta assinatura fica guardada como padrão: dos próximos termos em diante, assinar pela empresa é um clique.',
      rotulo: 'Nome de quem assina',
      inicial: ator?.nome ?? '',
      umaLinha: true,
      minimo: 2,
      confirmar: 'Continuar',
    })
    if (!nome?.trim()) return
    const cargo = await pedirTexto({
      titulo: 'Cargo de quem assina',
      tom: 'info',
      detalhes: [{ rotulo: 'Assina pela empresa', valor: nome.trim() }],
      rotulo: 'Cargo (opcional)',
      ajuda: 'Sai embaixo do nome, no termo. Pode deixar em branco.',
      inicial: 'Diretor de operações',
      umaLinha: true,
      confirmar: 'Guardar a assinatura',
      cancelar: 'Sem cargo',
    })
    // Declining the job question does not cancel the flow: it leaves `cargo` empty, and
    // `aoDesenhar` then omits the field.
    setDesenho({ ponta: 'padrao', nome: nome.trim(), cargo: cargo?.trim() ?? '', documento: '' })
  }

  async function aoDesenhar({ ponta, nome, cargo, documento }: QuemDesenha, rubrica: string) {
    if (ponta === 'padrao') {
      const assinaturaEmpresa = {
        nome,
        ...(cargo && { cargo }),
        rubricaDataUrl: rubrica,
        atualizadaEm: agoraEmISO(),
        atualizadaPor: ator?.nome ?? '',
      }
      // The signing request carries no drawing, so the default has to be stored first. If signing
      // then fails, the default stays saved, which is why it has a notice of its own.
      const feito = await gravar(async () => {
        await setItem('config', 'eventos', { assinaturaEmpresa })
        notify('Assinatura da empresa guardada — dos próximos termos em diante é um clique.')
        await acaoDoTermo({ eventoId, pedido: { acao: 'assinarComPadrao' } })
        await carregar()
        return `Termo de ${evento.localNome} assinado pela empresa ✔`
      }, 'guardar a assinatura')
      if (feito) setDesenho(null)
      return
    }
    // Taken before `agir` reloads, so the signature travels with what was on screen when the venue
    // signed.
    const visto = termo ? oQueLeuNo(termo) : undefined
    const assinou = await agir(
      { acao: 'assinarPelaCasa', nome, cargo, documento, rubrica, visto },
      'Termo assinado pelo responsável do local — pode imprimir as 2 vias.',
      'registrar a assinatura',
    )
    // `agir` does not reload after a failed action, so it is done here; the drawing stays open for
    // another try.
    if (!assinou) return carregar()
    setDesenho(null)
    await faturar()
  }

  // Returns the outcome so the caller can react to it. Unlike the venue's signature, this one does
  // not start billing.
  async function assinarPelaEmpresa(quem: QuemAssinaPelaEmpresa, rubrica: string) {
    const pedido = { acao: 'assinarPelaEmpresa' as const, ...quem, rubrica }
    const assinou = await agir(pedido, 'Termo assinado pela empresa.', 'registrar a assinatura')
    if (!assinou) await carregar()
    return assinou
  }

  // Catches its own errors because the signature is already recorded: a billing failure becomes a
  // notice that points to manual issue.
  async function faturar() {
    try {
      const { texto, erro } = mensagemDoFaturamentoAssinado(await faturarEventoAssinado({ eventoId }))
      notify(texto, erro ? 'error' : undefined)
    } catch (erro) {
      const porque = (erro as Error).message || 'falha de conexão'
      notify(
        `Termo assinado, mas não consegui emitir a fatura automaticamente (${porque}). Emita pela tela de Faturas.`,
        'error',
      )
    }
  }

  async function anularDaCasa({ nome }: AssinaturaDaCasa) {
    const motivo = await pedirMotivo(
      evento,
      nome,
      'Anular a assinatura da casa',
      'A assinatura atual sai do termo e um link NOVO de assinatura é gerado e copiado para você mandar à casa.',
    )
    if (!motivo) return
    await gravar(async () => {
      // The copy result only picks the message: by then the signature is voided and the new link
      // exists, even if the browser refused the clipboard.
      const copiou = await copiarQuandoChegar(
        acaoDoTermo({ eventoId, pedido: { acao: 'anularDaCasa', motivo } }).then(({ token = '' }) =>
          linkDoTermo(orgId, eventoId, token),
        ),
      )
      await carregar()
      return copiou
        ? 'Assinatura anulada (guardada no histórico) — NOVO link gerado e copiado.'
        : 'Assinatura anulada (guardada no histórico). O navegador não deixou copiar o link novo: mande-o pelo botão da casa.'
    }, 'anular a assinatura')
  }

  async function anularDaEmpresa({ nome }: AssinaturaDaEmpresaNoTermo) {
    const motivo = await pedirMotivo(
      evento,
      nome,
      'Anular a assinatura da empresa',
      'A assinatura da empresa sai do termo, e o link de assinatura da empresa que estiver pendente deixa de valer. Depois dá para assinar de novo.',
    )
    const feito = 'Assinatura da empresa anulada (guardada no histórico). Já dá para assinar de novo.'
    // No link is created here, so the shared `agir` path is enough.
    if (motivo) await agir({ acao: 'anularDaEmpresa', motivo }, feito, 'anular a assinatura da empresa')
  }

  return {
    termo,
    falha,
    gravando,
    desenho,
    setDesenho,
    imprimir,
    mandarACasa,
    mandarAEmpresa,
    assinarComPadrao,
    assinarPelaEmpresa,
    aoDesenhar,
    anularDaCasa,
    anularDaEmpresa,
  }
}

export type TermoDaNoite = ReturnType<typeof useTermoDaNoite>
