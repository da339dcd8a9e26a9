/*
 * Shows an access invitation for one person in a dialog, to be copied or opened in WhatsApp. The
 * message is rebuilt on each render from the recipient, the template, the APK link and the
 * password held in state, so the preview, the clipboard and the link carry the same text. When
 * there is no password, an optional callback lets the dialog generate one, reset the account with
 * it and include it in the message. The sending buttons stay hidden until the template and the APK
 * link have loaded.
 */
import { Check, Copy, KeyRound, MessageCircle } from 'lucide-react'
import { useEffect, useState } from 'react'
import { useParametrosDP } from '@/cadastro/parametros'
import { copiarTexto } from '@/data/aparelho/copiar'
import { linkDoWhatsApp } from '@/data/texto/linkDoWhatsApp'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { useLinkDoApk } from '@/shell/useLinkDoApk'
import { fraseDaConta } from '../pessoas/contas'
import { montarConvite } from './montar'
import { gerarSenhaProvisoria } from './senha'

export interface DestinatarioDoConvite {
  uid: string
  nome: string
  usuario?: string
  email?: string
  /** Só entra com o e-mail depois de abrir o link que lá chegou. */
  porProvar?: boolean
  telefone?: string
  ehCampo: boolean
  /** Recebido agora, o convite diria que a conta está ativa, e ela não deixa entrar. */
  bloqueado?: boolean
}

interface Props {
  destinatario: DestinatarioDoConvite
  /** Só existe quando acabou de ser definida: nenhum lugar do sistema guarda senhas. */
  senhaInicial?: string
  /** Redefine a senha da pessoa; sem isto, o convite só pode ir sem senha. */
  aoGerarSenha?: (senha: string) => Promise<unknown>
  /** Para quem acabou de ganhar a conta: até ali ela alcança tudo o que o papel deixa. */
  aoAjustar?: () => void
  aoFechar: () => void
  codigoEmpresa: string
}

const COPIADO_MS = 2500

/**
 * The key joins the uid and the initial password, so another person or a newly set password
 * remounts the inner component. Without it, `useState(senhaInicial)` would keep the earlier
 * password and place it in the next person's message.
 */
export const JanelaDeConvite = (props: Props) => (
  <ConviteAberto key={`${props.destinatario.uid} ${props.senhaInicial ?? ''}`} {...props} />
)

function ConviteAberto({ destinatario, senhaInicial = '', aoGerarSenha, aoAjustar, aoFechar, codigoEmpresa }: Props) {
  const notify = useToast()
  const { config, carregando: lendoOModelo } = useParametrosDP()
  const { link: linkApk, carregando: lendoOsApps } = useLinkDoApk('tarvo-campo.apk')
  // Either read may still change the text, so both must finish before the footer appears and the
  // preview replaces the skeleton.
  const carregando = lendoOModelo || lendoOsApps
  const [senha, setSenha] = useState(senhaInicial)
  const { gravar, gravando: gerando } = useGravacao({ frase: erro => fraseDaConta(erro, 'Erro ao gerar a senha.') })
  const [copiado, setCopiado] = useState(false)

  // The cleanup cancels the timer when the dialog unmounts. A second copy within 2.5 seconds sets
  // `true` over `true`, which does not rerun the effect, so the label reverts 2.5 seconds after
  // the first copy.
  useEffect(() => {
    if (!copiado) return
    const relogio = setTimeout(() => setCopiado(false), COPIADO_MS)
    return () => clearTimeout(relogio)
  }, [copiado])

  const { nome, usuario, email, telefone, ehCampo } = destinatario
  const mensagem = montarConvite(
    { nome, usuario, email, senha, codigoEmpresa, ehCampo, origem: enderecoPublicoDoSistema(), linkApk },
    config.conviteModelo,
  )

  // Takes the callback as a non-null argument because the button that calls this is rendered only
  // when `aoGerarSenha` exists.
  const gerarSenha = (redefinir: NonNullable<Props['aoGerarSenha']>) =>
    gravar(async () => {
      const nova = gerarSenhaProvisoria()
      await redefinir(nova)
      // Must come after the awaited reset: if that rejects, the state stays without a password and
      // the invitation never shows one the account did not receive. Once set, the warning about
      // sending a password replaces the offer to generate one.
      setSenha(nova)
      return 'Senha provisória redefinida e incluída no convite.'
    })

  async function copiar() {
    // A falsy result means nothing was copied, so the "Copiado!" state is skipped and the person
    // is told to select the preview by hand, which `select-all` makes a single click.
    if (!(await copiarTexto(mensagem)))
      return notify('Não consegui copiar — selecione o texto e copie manualmente.', 'error')
    setCopiado(true)
    notify('Convite copiado! Cole no WhatsApp da pessoa.')
  }

  return (
    <Janela
      open
      size="lg"
      title={`Convite de acesso — ${nome}`}
      aoFechar={aoFechar}
      footer={
        !carregando && (
          <>
            {aoAjustar && (
              <Botao variante="secundario" onClick={aoAjustar}>
                Ajustar o acesso antes
              </Botao>
            )}
            <BotaoDeLink href={linkDoWhatsApp(mensagem, telefone)} icone={<MessageCircle aria-hidden size={16} />}>
              {telefone ? 'Enviar no WhatsApp' : 'Abrir WhatsApp'}
            </BotaoDeLink>
            <Botao icone={copiado ? <Check aria-hidden size={16} /> : <Copy aria-hidden size={16} />} onClick={copiar}>
              {copiado ? 'Copiado!' : 'Copiar convite'}
            </Botao>
          </>
        )
      }
    >
      <div className="flex flex-col gap-4">
        {destinatario.bloqueado && (
          <Aviso>Este acesso está bloqueado, e a pessoa não entra com o convite. Marque antes "Acesso liberado".</Aviso>
        )}
        {destinatario.porProvar && (
          <Aviso>A pessoa só entra com {email} depois de abrir o link que vai para esse e-mail.</Aviso>
        )}
        {senha ? (
          <p className="text-sm text-slate-700">
            ⚠️ O convite contém a senha — envie somente no WhatsApp da própria pessoa e oriente a troca no primeiro
            acesso.
          </p>
        ) : (
          <Aviso
            acoes={
              aoGerarSenha && (
                <Botao
                  variante="secundario"
                  disabled={gerando}
                  icone={<KeyRound aria-hidden size={16} />}
                  onClick={() => gerarSenha(aoGerarSenha)}
                >
                  Gerar senha provisória e incluir no convite
                </Botao>
              )
            }
          >
            <p className="font-semibold">Convite ainda sem senha</p>
            <p>
              A senha não fica guardada no sistema (segurança).{' '}
              {aoGerarSenha
                ? 'Para o convite sair completinho, gere uma senha provisória agora — isso substitui a senha atual da pessoa.'
                : 'Ou envie o convite sem senha e combine-a por outro canal.'}
            </p>
          </Aviso>
        )}
        <div>
          <h4 className="mb-1.5 text-sm font-medium text-slate-700">Prévia da mensagem</h4>
          {carregando ? (
            <Esqueleto linhas={8} />
          ) : (
            <div className="rounded-md border border-slate-200 bg-slate-50 p-4 text-sm leading-5 break-words whitespace-pre-wrap text-slate-900 select-all">
              {mensagem}
            </div>
          )}
        </div>
      </div>
    </Janela>
  )
}
