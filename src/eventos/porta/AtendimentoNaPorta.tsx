/*
 * Takes one person through a check-in or check-out at the door as a small state machine: passo
 * says which screen is shown, and each screen's callbacks move it on. Identification comes from a
 * face, a typed number plus photo, or a supplier's QR code. Staff then go through atender, which
 * asks decidirNaPorta what to do and records, refuses or opens the swap window; suppliers are
 * recorded by separate paths that skip that decision. The registering steps share one latch, so
 * two never run together, and they end in a card or a refusal that dismisses itself.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { Keyboard, QrCode, ScanFace } from 'lucide-react'
import { useRef, useState } from 'react'
import type { Prestador } from '@/cadastro/prestador'
import { LeitorQR } from '@/data/aparelho/LeitorQR'
import { posicaoAtual } from '@/data/mapa/posicao'
import { VisorDoRosto } from '@/data/rosto/VisorDoRosto'
import { primeiroNome } from '@/data/texto/basico'
import { Dito, ditoAoAparecer } from '@/data/ui/avisos/Dito'
import { contarGravacao } from '@/data/ui/janelas/edicoes'
import { AvisoDoRelogio, BotaoDoRelogio } from '@/ponto/bater/relogio/pecas'
import { falar } from '@/rondas/fazer/voz'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { agoraDoRelogio } from '@/shell/aparelho/horaDoRelogio'
import { lerQrDaCredencial } from '../fornecedores/codigoDaCredencial'
import { fimPrevistoDoEvento } from '../noite/horasDaNoite'
import { fichaImpedida } from '../prestadores/fichaImpedida'
import type { AutorizacaoDeTroca, Evento } from '../tipos'
import { acharPeloNumero } from './acharPeloNumero'
import { aprenderComORosto } from './aprenderComORosto'
import { CapturaDaFotoDaPorta, type FotoTirada } from './CapturaDaFotoDaPorta'
import { CartaoDoRegistro } from './CartaoDoRegistro'
import { conferirFotoDoCpf } from './conferirFotoDoCpf'
import { type DecisaoDaPorta, decidirNaPorta } from './decisaoDaPorta'
import { credencialDeAgora, grupoDoRosto } from './fornecedoresNaPorta'
import { JanelaDaTroca } from './JanelaDaTroca'
import { negarPessoa, negarSemNome } from './negadas'
import { PeloNumero } from './PeloNumero'
import { quemAutoriza } from './quemAutoriza'
import {
  type CartaoDaPorta,
  type Desfecho,
  eventoDaTentativa,
  type Identificado,
  type LugarDoRegistro,
  type LugarNaEquipe,
  negadaDe,
  registrarEntrada,
  registrarSaida,
  registrarTroca,
} from './registrar'
import { cartaoDoFornecedor, registrarAcessoDeFornecedor } from './registrarAcessoDeFornecedor'
import type { AcaoNaPorta, MotivoSemNome } from './tentativas'
import { useFazerSozinho } from './useFazerSozinho'
import type { PortaAberta } from './usePorta'
import { type RostoAchado, useProcuraDoRosto } from './useProcuraDoRosto'

const registrarAcessoDeTerceiro =
  noServidor<typeof import('../fornecedores/servidor/registrarAcessoDeTerceiro.funcao')>('registrarAcessoDeTerceiro')

/**
 * Given to posicaoAtual as its waiting limit, since the person stands at the door while the
 * position is sought.
 */
const ESPERA_DA_POSICAO_MS = 1_500
/** O tempo de dizer "não sou eu" antes de o registro se fazer sozinho. */
const CONFIRMA_SOZINHO_MS = 2_500
const RECUSA_NA_TELA_MS = 12_000
/**
 * Adds up to 4,200 ms, against the 12,000 ms of an ordinary refusal, so the queue moves on sooner.
 */
const RECUSA_DE_FORNECEDOR_MS = 1_200 + 3_000
const RELOGIO_ILEGIVEL =
  'O RELÓGIO DESTE APARELHO NÃO ESTÁ LEGÍVEL. Nada foi registrado — chame o responsável para acertar a data e a hora do tablet.'

/**
 * Keeps the face match beside the identity so that, once the entry is recorded, aprenderComORosto
 * can use it.
 */
interface PeloRosto extends Identificado {
  rosto: RostoAchado
}

/**
 * Each variant carries just what its screen needs, so a screen can't be opened without its data:
 * 'troca', for one, holds the night and the decision that asked for the swap, and the later record
 * uses that same night.
 */
type Passo =
  | { em: 'rosto' }
  | { em: 'numero'; aviso: string }
  | { em: 'qr' }
  | { em: 'foto'; pessoa: Prestador }
  | { em: 'confirmar'; quem: PeloRosto }
  | { em: 'registrando'; texto: string }
  | { em: 'troca'; quem: Identificado; evento: Evento; decisao: Extract<DecisaoDaPorta, { decisao: 'trocar' }> }
  | { em: 'recusa'; texto: string; naTelaMs: number }
  | { em: 'feito'; cartao: CartaoDaPorta; frase?: string }

interface Props {
  porta: PortaAberta
  acao: AcaoNaPorta
  dispositivoId: string
  /**
   * Person or face id mapped to the performance.now() of the last record. The parent owns it
   * because this component is unmounted between people.
   */
  recentes: Map<string, number>
  aoDescansar: () => void
}

/** Da escolha entre entrar e sair até o cartão do registro, para uma pessoa. */
export function AtendimentoNaPorta({ porta, acao, dispositivoId, recentes, aoDescansar }: Props) {
  const { evento, casa, listas, rostos, prestadores, barraCnvVencida } = porta
  const [passo, ir] = useState<Passo>({ em: 'rosto' })
  // People who answered "não sou eu" during this attendance. It is local state, so it is forgotten
  // when the attendance closes.
  const [excluidos, setExcluidos] = useState<ReadonlySet<string>>(new Set())
  // A ref and not state, because a second call in the same tick must already see the change; state
  // would show it only after a render.
  const registrando = useRef(false)
  // Denials without a known person are logged against the main event, while those decided in
  // atender use the night the person belongs to.
  const contexto = eventoDaTentativa(evento)
  // The main event comes first, so lookups over these nights meet it before the others.
  const abertas = [evento, ...porta.noites]
  const noitesAbertas = abertas.map(({ id }) => id)
  const recusar = (texto: string, naTelaMs = RECUSA_NA_TELA_MS) => ir({ em: 'recusa', texto, naTelaMs })
  const negar = (motivo: MotivoSemNome, digitado?: string) => negarSemNome(contexto, motivo, digitado)

  /** Um registro de cada vez: a câmera e o toque podem chegar juntos. */
  async function registrar(texto: string, fazer: () => Promise<void>) {
    // A call that arrives while another is running is dropped, not queued.
    if (registrando.current) return
    registrando.current = true
    ir({ em: 'registrando', texto })
    try {
      // The finally releases the latch even when the work throws; otherwise later attempts in this
      // attendance would be dropped silently.
      await fazer()
    } finally {
      registrando.current = false
    }
  }

  // Common ending of the records. A refusal leaves before recentes is touched and before anything
  // is spoken, so a refused person isn't marked as just registered.
  function concluir(desfecho: Desfecho, id: string, voz: string, recusaMs?: number) {
    if ('recusa' in desfecho) return recusar(desfecho.recusa, recusaMs)
    // performance.now() never goes back, so the age of this mark doesn't depend on the tablet's
    // clock being changed.
    recentes.set(id, performance.now())
    falar(voz)
    ir({ em: 'feito', ...desfecho })
  }

  // Gathers what a record needs about where and when. The clock is read after the wait for the
  // position, so the time is that of the record and not of up to 1.5 s earlier. An unreadable
  // clock gives null, and callers must then refuse instead of recording.
  async function lugarDeAgora(noite: Evento): Promise<LugarDoRegistro | null> {
    const posicao = await posicaoAtual(ESPERA_DA_POSICAO_MS)
    const agora = agoraDoRelogio()
    return Number.isNaN(agora) ? null : { evento: noite, casa, dispositivoId, posicao, agora }
  }

  // The path of all staff, whether found by face or by number. The face is passed apart from quem,
  // and is absent when the person came through the typed number.
  const atender = (quem: Identificado, rosto?: RostoAchado) =>
    registrar(`Registrando ${primeiroNome(quem.prestador.nome)}…`, async () => {
      const { prestador } = quem
      const nome = primeiroNome(prestador.nome)
      // The person's night may differ from the one on screen, so the decision, the record and any
      // denial below use this one.
      const { evento: noite, presencas } = porta.noiteDe(acao, prestador.id, evento)
      const lugar = await lugarDeAgora(noite)
      if (!lugar) return recusar(RELOGIO_ILEGIVEL)
      const { posicao, agora } = lugar
      // Pure choice of the next step: the position, time and presences are gathered beforehand and
      // the switch below acts on the answer.
      const decisao = decidirNaPorta({
        acao,
        pessoa: prestador,
        evento: noite,
        presencas,
        cerca: casa?.geo,
        posicao,
        agora,
        barraCnvVencida,
      })
      switch (decisao.decisao) {
        case 'negar':
          negarPessoa(eventoDaTentativa(noite), negadaDe(quem, acao, decisao.motivo, decisao.detalhe))
          return recusar(decisao.frase)
        case 'trocar':
          // Nothing is recorded yet. The latch is released as this returns, which lets trocar take
          // it again once someone authorises.
          return ir({ em: 'troca', quem, evento: noite, decisao })
        case 'sair':
          return concluir(await registrarSaida(quem, decisao.presenca, lugar), prestador.id, `Check-out, ${nome}`)
        case 'entrar': {
          const desfecho = await registrarEntrada(quem, decisao.escalado, lugar)
          concluir(desfecho, prestador.id, `Check-in, ${nome}`)
          // Learning waits for an accepted entry, so a refused match doesn't feed the stored
          // faces. It isn't awaited, so the card doesn't depend on it finishing.
          if (rosto && !('recusa' in desfecho)) void aprenderComORosto(prestador.id, rosto, rostos)
        }
      }
    })

  // Receives a match from the camera. A null group means one of the house's people, who still gets
  // the confirmation screen; any other value means a supplier's group, which is recorded at once
  // without that screen. A match with no usable record leaves the camera running.
  function achar(rosto: RostoAchado) {
    const { funcionarioId } = rosto.achado.candidate
    const grupo = grupoDoRosto(funcionarioId)
    if (grupo === null) {
      const prestador = prestadores.get(funcionarioId)
      const { confidence } = rosto.achado
      if (prestador) ir({ em: 'confirmar', quem: { prestador, via: 'rosto', confianca: confidence, rosto } })
      return
    }
    const { totem, acessos } = porta
    // A night with no foreseen end is treated as ending at Infinity, so it stays in the list.
    const porAcabar = abertas.filter(noite => porta.agora < (fimPrevistoDoEvento(noite) ?? Infinity))
    // Entering is limited to nights not yet over; for leaving, undefined is passed, since people
    // may go out after the foreseen end.
    const credencial = credencialDeAgora(
      listas.fornPorGrupo.get(grupo) ?? [],
      acessos,
      noitesAbertas,
      acao === 'entrada' ? porAcabar.map(({ id }) => id) : undefined,
    )
    // Without a totem no supplier is recorded by face, the same condition that hides the QR
    // button.
    if (!credencial || !totem) return
    const nome = primeiroNome(credencial.pessoaNome)
    void registrar(`Registrando ${nome}…`, async () => {
      const agora = agoraDoRelogio()
      if (Number.isNaN(agora)) return recusar(RELOGIO_ILEGIVEL)
      const desfecho = await registrarAcessoDeFornecedor(credencial, acao, { totem, acessos, agora })
      if ('cartao' in desfecho) navigator.vibrate?.(120)
      concluir(desfecho, funcionarioId, vozDoFornecedor(acao, nome), RECUSA_DE_FORNECEDOR_MS)
    })
  }

  // Finds someone by CPF or phone. Success leads to the photo, never straight to a record; other
  // outcomes return to the number screen with a message.
  function procurarPeloNumero(digitado: string) {
    const achado = acharPeloNumero(digitado, porta.pessoas)
    if ('falta' in achado) {
      // Only a number that matches nobody is logged as a denial. An incomplete one, or a phone
      // shared by several people, just asks for more digits or for the CPF.
      if (achado.falta === 'cadastro') negar('cpf_nao_encontrado', digitado)
      return ir({ em: 'numero', aviso: O_QUE_FALTA[achado.falta] })
    }
    // Checked before the photo, so a barred person isn't photographed for nothing. The denial is
    // logged with a note that neither photo nor face backed the typed number.
    const impedida = fichaImpedida(achado.pessoa)
    if (!impedida) return ir({ em: 'foto', pessoa: achado.pessoa })
    const quem: Identificado = { prestador: achado.pessoa, via: 'cpf' }
    negarPessoa(contexto, negadaDe(quem, acao, impedida.motivo, 'CPF digitado no tablet, sem foto nem rosto conferido'))
    ir({ em: 'numero', aviso: impedida.frase })
  }

  // The server decides on the QR; the badge found locally just picks the night and enriches the
  // card. Failures arrive as exceptions, hence the catch, while the other records return a recusa.
  const lerQr = (qr: string) =>
    registrar('Conferindo a credencial…', async () => {
      try {
        const lida = lerQrDaCredencial(qr)?.credencialId
        const credencial = porta.credenciais.find(({ credencialId }) => credencialId === lida)
        // A badge unknown here, or tied to a night that isn't open, falls back to the main event
        // and the server still gets the full QR.
        const eventoId = noitesAbertas.find(id => id === credencial?.eventoId) ?? evento.id
        const acesso = await registrarAcessoDeTerceiro({ eventoId, tipo: acao, como: { qr } })
        contarGravacao()
        navigator.vibrate?.(120)
        falar(vozDoFornecedor(acao, primeiroNome(acesso.pessoaNome)))
        ir({ em: 'feito', cartao: cartaoDoFornecedor(acesso, acesso.em, false, credencial) })
      } catch (erro) {
        recusar(mensagemDeErro(erro))
      }
    })

  // Shows the waiting screen without taking the latch, because atender takes it itself: wrapped in
  // registrar, the inner call would find it held and do nothing.
  async function receberFoto(pessoa: Prestador, { foto, quadro }: FotoTirada) {
    ir({ em: 'registrando', texto: 'Conferindo a foto…' })
    const conferencia = await conferirFotoDoCpf(quadro, pessoa.id, rostos, listas.todos)
    await atender({ prestador: pessoa, via: 'cpf', prova: { foto, conferencia } })
  }

  // Completes a swap after authorisation. Position and time are taken afresh, as the window may
  // have stayed open for a while since the first decision.
  const trocar = (troca: Extract<Passo, { em: 'troca' }>, lugar: LugarNaEquipe, autorizacao: AutorizacaoDeTroca) => {
    const { quem } = troca
    const nome = primeiroNome(quem.prestador.nome)
    void registrar(`Registrando ${nome}…`, async () => {
      const onde = await lugarDeAgora(troca.evento)
      if (!onde) return recusar(RELOGIO_ILEGIVEL)
      const desfecho = await registrarTroca(quem, lugar, autorizacao, { ...onde, barraCnvVencida })
      concluir(desfecho, quem.prestador.id, `Check-in, ${nome}`)
    })
  }

  // One screen at a time: changing passo.em unmounts the previous one, along with its camera or
  // timers.
  switch (passo.em) {
    case 'rosto':
      return (
        <Camera
          porta={porta}
          acao={acao}
          excluidos={excluidos}
          recentes={recentes}
          aoAchar={achar}
          aoDigitar={() => ir({ em: 'numero', aviso: '' })}
          aoLerQr={porta.totem && (() => ir({ em: 'qr' }))}
          aoDescansar={aoDescansar}
          aoEsgotar={() => {
            negar('cinco_tentativas')
            recusar('Não consegui reconhecer o seu rosto. Digite o CPF, ou chame o coordenador.')
          }}
          aoLargarSemNinguem={() => negar('rosto_nao_reconhecido')}
        />
      )
    case 'numero':
      return (
        <PeloNumero
          aviso={passo.aviso}
          aoProcurar={procurarPeloNumero}
          aoVoltar={() => ir({ em: 'rosto' })}
          aoDescansar={aoDescansar}
        />
      )
    case 'qr':
      return (
        <LeitorQR
          titulo="Aponte para o QR da credencial"
          serve={texto => lerQrDaCredencial(texto) !== null}
          aoFechar={() => ir({ em: 'rosto' })}
          aoLer={texto => void lerQr(texto)}
        />
      )
    case 'foto':
      return (
        <CapturaDaFotoDaPorta
          aoCancelar={() => ir({ em: 'numero', aviso: '' })}
          aoDescansar={aoDescansar}
          aoFotografar={tirada => void receberFoto(passo.pessoa, tirada)}
        />
      )
    case 'confirmar': {
      // Takes the face out of quem so the records receive the plain identity.
      const { rosto, ...quem } = passo.quem
      return (
        <Confirmar
          nome={quem.prestador.nome}
          acao={acao}
          aoConfirmar={() => void atender(quem, rosto)}
          aoNegar={() => {
            negar('nao_sou_eu')
            // A new Set is needed, since React ignores an update that returns the same object. The
            // id then goes to the camera as excluded, so the search doesn't offer the same name
            // again.
            setExcluidos(antes => new Set(antes).add(quem.prestador.id))
            ir({ em: 'rosto' })
          }}
        />
      )
    }
    case 'registrando':
      return <Dito className="animate-pulse text-3xl font-semibold">{passo.texto}</Dito>
    case 'troca':
      return (
        <JanelaDaTroca
          nome={passo.quem.prestador.nome}
          faltam={passo.decisao.faltam}
          vagas={passo.decisao.vagas}
          autorizadores={quemAutoriza(porta, passo.quem.prestador.id)}
          aoAutorizar={(lugar, autorizacao) => trocar(passo, lugar, autorizacao)}
          aoFechar={() => {
            // Closing the window without authorising counts as a denial and is logged as such
            // before going back to rest.
            negarPessoa(eventoDaTentativa(passo.evento), negadaDe(passo.quem, acao, 'substituicao_nao_autorizada'))
            aoDescansar()
          }}
        />
      )
    case 'recusa':
      return <Recusa {...passo} aoDigitar={() => ir({ em: 'numero', aviso: '' })} aoSair={aoDescansar} />
    case 'feito':
      return <CartaoDoRegistro cartao={passo.cartao} frase={passo.frase} aoSair={aoDescansar} />
  }
}

const vozDoFornecedor = (acao: AcaoNaPorta, nome: string) =>
  acao === 'entrada' ? `Entrada liberada, ${nome}` : `Saída registrada, ${nome}`

/**
 * Keyed by the falta values of acharPeloNumero, so a new reason there needs its sentence here.
 */
const O_QUE_FALTA = {
  numero: 'Digite o CPF completo (ou o telefone com DDD).',
  cadastro: 'Não encontrei este CPF/telefone no cadastro. Fale com o coordenador.',
  cpf: 'Mais de uma pessoa tem este telefone. Digite o CPF.',
} as const

const O_QUE_SE_FAZ = { entrada: 'CHECK-IN', saida: 'CHECK-OUT' } as const

/**
 * The hook's own parameters minus the two lists, which Camera takes from porta. A null aoLerQr
 * hides the QR button.
 */
type PropsDaCamera = Omit<Parameters<typeof useProcuraDoRosto>[0], 'daNoite' | 'todos'> &
  Pick<Props, 'porta' | 'acao'> & { aoDigitar: () => void; aoLerQr: (() => void) | null }

/**
 * Cancel goes through the hook's largar instead of calling aoDescansar directly, because the hook
 * also holds the callback for someone who gives up unrecognised.
 */
function Camera({ porta, acao, aoDigitar, aoLerQr, ...pedido }: PropsDaCamera) {
  const { daNoite, todos } = porta.listas
  const { videoRef, linha, largar } = useProcuraDoRosto({ ...pedido, daNoite, todos })
  return (
    <>
      <p className="text-2xl font-semibold">{O_QUE_SE_FAZ[acao]}</p>
      <div className="w-full max-w-[min(40rem,65cqh)]">
        <VisorDoRosto videoRef={videoRef} />
      </div>
      <Dito className="min-h-16 max-w-2xl text-2xl font-medium text-balance">{linha}</Dito>
      <div className="flex flex-wrap justify-center gap-3">
        <BotaoDoRelogio onClick={largar}>Cancelar</BotaoDoRelogio>
        <BotaoDoRelogio className="flex items-center gap-2" onClick={aoDigitar}>
          <Keyboard aria-hidden size={20} />
          Digitar CPF ou telefone
        </BotaoDoRelogio>
        {aoLerQr && (
          <BotaoDoRelogio className="flex items-center gap-2" onClick={aoLerQr}>
            <QrCode aria-hidden size={20} />
            QR de fornecedor
          </BotaoDoRelogio>
        )}
      </div>
    </>
  )
}

interface PropsDoConfirmar {
  nome: string
  acao: AcaoNaPorta
  aoConfirmar: () => void
  aoNegar: () => void
}

/**
 * Doing nothing counts as agreeing: after 2.5 s aoConfirmar runs by itself. A tap arriving at the
 * same moment is absorbed by the latch in registrar.
 */
function Confirmar({ nome, acao, aoConfirmar, aoNegar }: PropsDoConfirmar) {
  useFazerSozinho(aoConfirmar, CONFIRMA_SOZINHO_MS)
  return (
    <>
      <ScanFace aria-hidden size={64} className="text-emerald-500" />
      <div role="status">
        <div ref={ditoAoAparecer}>
          <p className="text-2xl">{O_QUE_SE_FAZ[acao]} de</p>
          <h1 className="text-5xl font-semibold text-balance">{nome}</h1>
        </div>
      </div>
      <div className="flex flex-wrap justify-center gap-3">
        <BotaoDoRelogio className="min-h-16 px-8 text-xl" onClick={aoNegar}>
          Não sou eu
        </BotaoDoRelogio>
        <BotaoDoRelogio principal className="min-h-16 px-8 text-xl" onClick={aoConfirmar}>
          Sou eu
        </BotaoDoRelogio>
      </div>
    </>
  )
}

interface PropsDaRecusa {
  texto: string
  naTelaMs: number
  aoDigitar: () => void
  aoSair: () => void
}

/**
 * Leaves by itself after naTelaMs, so a refusal doesn't block the door for the next person.
 */
function Recusa({ texto, naTelaMs, aoDigitar, aoSair }: PropsDaRecusa) {
  useFazerSozinho(aoSair, naTelaMs)
  return (
    <>
      <AvisoDoRelogio>{texto}</AvisoDoRelogio>
      <div className="flex flex-wrap justify-center gap-3">
        <BotaoDoRelogio onClick={aoDigitar}>Digitar CPF ou telefone</BotaoDoRelogio>
        <BotaoDoRelogio onClick={aoSair}>Fechar</BotaoDoRelogio>
      </div>
    </>
  )
}
