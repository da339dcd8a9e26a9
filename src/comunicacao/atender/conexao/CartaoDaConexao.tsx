/*
 * Shows the state of an organisation's official WhatsApp number and lets those who administer the
 * whole company connect, replace or disconnect it. One table of fields drives both the form and
 * its validation. Connecting and disconnecting run through gravar, which reports the outcome and
 * disables the controls meanwhile; after either succeeds, the parent is told and the status is
 * read again, so what the card shows comes from the server rather than from the form.
 */
import { useState } from 'react'
import { dataHoraBr } from '@/data/calendario/textos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { Selo } from '@/data/ui/avisos/Selo'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { administraAEmpresaToda } from '@/sessao/permissoes/alcance'
import type { CredenciaisDoWhatsApp, StatusDaConexao } from '../../contratos'
import { CONEXAO_DE_TODAS } from '../../conversas/conexao'
import { conectarWhatsApp, desconectarWhatsApp } from '../chamadas'
import { confirmarDesconexao } from './acoesDaConexao'
import { useConexaoWhatsApp } from './useConexaoWhatsApp'

/**
 * The order here is the order on screen, and the labels also feed the error phrases. Fields marked
 * segredo are rendered as password inputs.
 */
const CAMPOS: readonly { campo: keyof CredenciaisDoWhatsApp; rotulo: string; ajuda: string; segredo?: true }[] = [
  {
    campo: 'phoneNumberId',
    rotulo: 'ID do número de telefone',
    ajuda: 'No painel da Meta, em WhatsApp › Configuração da API.',
  },
  { campo: 'wabaId', rotulo: 'ID da conta do WhatsApp Business', ajuda: 'Ao lado do ID do número.' },
  {
    campo: 'token',
    rotulo: 'Token de acesso',
    ajuda: 'Permanente, de um usuário do sistema. O temporário vence em 24 horas.',
    segredo: true,
  },
  {
    campo: 'appSecret',
    rotulo: 'Chave secreta do aplicativo',
    ajuda: 'Em Configurações do app › Básico.',
    segredo: true,
  },
  {
    campo: 'verifyToken',
    rotulo: 'Token de verificação',
    ajuda: 'Uma palavra à sua escolha: a Meta a repete ao conferir este sistema.',
    segredo: true,
  },
]

/**
 * Passed to gravar as the name of the action and compared in the error phrase, so the wording
 * about refused credentials applies to connecting and not to disconnecting.
 */
const CONECTAR = 'conectar'

const VAZIAS: CredenciaisDoWhatsApp = { phoneNumberId: '', wabaId: '', token: '', appSecret: '', verifyToken: '' }

/**
 * Spaces alone count as empty: a token of "  " yields 'Preencha "Token de acesso".', while a
 * filled field yields false. The cast restores the key type that Object.fromEntries loses.
 */
const errosDasCredenciais = (credenciais: CredenciaisDoWhatsApp) =>
  Object.fromEntries(
    CAMPOS.map(({ campo, rotulo }) => [campo, !credenciais[campo].trim() && `Preencha "${rotulo}".`]),
  ) as Record<keyof CredenciaisDoWhatsApp, string | false>

/**
 * Absent parts are dropped before joining, so no separator is left dangling: a name "Loja" and a
 * number with no connection date give just those two, with one dot between them.
 */
function SituacaoDaConexao({ status }: { status: StatusDaConexao }) {
  if (!status.conectado) return <Selo tom="atencao">Não conectado</Selo>
  return (
    <span className="flex flex-wrap items-center gap-2 text-sm text-slate-700">
      <Selo tom={status.ensaio ? 'info' : 'ok'}>{status.ensaio ? 'Ensaio' : 'Conectado'}</Selo>
      {[status.nome, status.numeroExibicao, status.conectadoEm && `desde ${dataHoraBr(status.conectadoEm)}`]
        .filter(Boolean)
        .join(' · ')}
    </span>
  )
}

interface Props {
  orgId: string
  empresa?: string
  /**
   * Lets whoever hosts the card refresh its own data after a change; the card reloads its status
   * with or without it.
   */
  aoMudar?: () => void
}

/** A conta do número oficial. O que se digita vai para o cofre do servidor e não volta a ser mostrado. */
export function CartaoDaConexao({ orgId, empresa, aoMudar }: Props) {
  const notificar = useToast()
  // Governs both the disconnect button and the credentials form. Without it the status remains
  // visible, and a notice takes the place of the form.
  const pode = administraAEmpresaToda(useAuth().ator)
  const { status, carregando, erro, recarregar } = useConexaoWhatsApp(orgId)
  const { gravar, gravando } = useGravacao({
    frase: (e, fazia) => mensagemDeErro(e, fazia, fazia === CONECTAR ? 'A Meta recusou as credenciais.' : undefined),
  })
  const [credenciais, setCredenciais] = useState(VAZIAS)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDasCredenciais(credenciais))

  function mudou() {
    aoMudar?.()
    recarregar()
  }

  async function conectar() {
    // Stops before any request while a field is missing.
    if (cobrarErros()) return
    const fazer = async () => {
      // A refusal throws here, before the form is cleared, so what was typed remains for
      // correction.
      const { nome, numero, inscricaoWaba } = await conectarWhatsApp({ orgId, ...credenciais })
      // Cleared as soon as the server accepts, even if the subscription below failed, so the
      // secrets do not linger in the form's state.
      setCredenciais(VAZIAS)
      mudou()
      if (inscricaoWaba.ok) return `Conectado ✔ ${nome} ${numero} — o número já recebe e envia pelo sistema.`
      // Partial success: the credentials are already saved, so nothing is thrown and the status
      // has been reloaded, but the missing subscription is announced as an error because incoming
      // messages depend on it.
      notificar(
        `Credenciais salvas, mas a conta NÃO foi inscrita no app: ${inscricaoWaba.motivo}. Sem isso as mensagens dos clientes não chegam.`,
        'error',
      )
      return ''
    }
    await gravar(fazer, CONECTAR)
  }

  async function desconectar() {
    const impedimento = await confirmarDesconexao(status?.numeroExibicao ?? '', empresa)
    // Three outcomes are told apart: null ends quietly, a non-empty text is the reason it cannot
    // go ahead and is shown as an error, and anything else proceeds. The null test needs to stay
    // separate, as the truthiness check alone would let null through to the disconnection.
    if (impedimento === null) return
    if (impedimento) return notificar(impedimento, 'error')
    const fazer = async () => {
      await desconectarWhatsApp({ orgId, acao: 'desconectar' })
      mudou()
      return 'WhatsApp desconectado.'
    }
    await gravar(fazer, 'desconectar')
  }

  // The credentials section opens by itself when the status says disconnected; the strict
  // comparison with false keeps it closed while the status is unknown. Once connected, the same
  // form serves to change the number, under another heading. A number can be connected without
  // being inscrito, in which case it sends but does not receive, hence the separate warning.
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        apoio="A conta da empresa na plataforma do WhatsApp Business, da Meta."
        acoes={
          pode &&
          status?.conectado && (
            <Botao variante="secundario" disabled={gravando} onClick={desconectar}>
              Desconectar
            </Botao>
          )
        }
      >
        Número oficial
      </CabecalhoDoCartao>
      {carregando && !status && <Esqueleto linhas={1} />}
      {erro && <Aviso gravidade="impede">{erro}</Aviso>}
      {status && <SituacaoDaConexao status={status} />}
      {status?.conectado && !status.inscrito && (
        <Aviso className="mt-3">
          O número manda, mas o que os clientes escrevem não chega aqui. Confira o endereço público do servidor e
          conecte de novo.
        </Aviso>
      )}
      {pode ? (
        <details open={status?.conectado === false} className="mt-4">
          <summary className="alvo cursor-pointer text-sm font-medium text-marca-700">
            {status?.conectado ? 'Trocar o número ou as credenciais' : 'Credenciais'}
          </summary>
          <fieldset disabled={gravando} className="mt-3 flex min-w-0 flex-col gap-4">
            <GradeDoFormulario>
              {CAMPOS.map(({ campo, rotulo, ajuda, segredo }) => (
                <CampoForm key={campo} label={rotulo} hint={ajuda} error={erros[campo]} required>
                  <CampoTexto
                    type={segredo ? 'password' : 'text'}
                    autoComplete="off"
                    value={credenciais[campo]}
                    aoMudar={valor => setCredenciais(atuais => ({ ...atuais, [campo]: valor }))}
                  />
                </CampoForm>
              ))}
            </GradeDoFormulario>
            <Botao className="self-start" disabled={gravando} onClick={conectar}>
              {gravando ? 'Conectando…' : 'Conectar'}
            </Botao>
          </fieldset>
        </details>
      ) : (
        <Aviso gravidade="info" className="mt-3">
          {CONEXAO_DE_TODAS}
        </Aviso>
      )}
    </SecaoDaPagina>
  )
}
