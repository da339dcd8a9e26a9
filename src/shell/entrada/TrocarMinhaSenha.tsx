import { autenticacao } from '@nuvem/cliente/contas'
import { Eye, EyeOff } from 'lucide-react'
import { type KeyboardEvent, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'

interface Senhas {
  atual: string
  nova: string
  confirmacao: string
}

const VAZIAS: Senhas = { atual: '', nova: '', confirmacao: '' }

const RECUSAS: readonly [codigos: readonly string[], frase: string][] = [
  [['auth/wrong-password', 'auth/invalid-credential', 'auth/invalid-login-credentials'], 'Senha atual incorreta.'],
  [['auth/weak-password'], 'A nova senha é fraca demais — use pelo menos 6 caracteres.'],
  [['auth/too-many-requests'], 'Muitas tentativas. Aguarde alguns minutos e tente de novo.'],
  [['auth/network-request-failed'], 'Sem internet — a troca de senha precisa de conexão.'],
]

const textoDaRecusa = (erro: unknown): string => {
  const codigo = (erro as { code?: string } | null)?.code ?? ''
  const recusa = RECUSAS.find(([codigos]) => codigos.includes(codigo))
  return recusa?.[1] ?? 'Não foi possível trocar a senha. Tente novamente.'
}

function problemaNasSenhas({ atual, nova, confirmacao }: Senhas, email: string | null | undefined): string {
  if (nova.length < 6) return 'A nova senha precisa ter pelo menos 6 caracteres.'
  if (confirmacao !== nova) return 'A confirmação não confere com a nova senha.'
  if (nova === atual) return 'A nova senha precisa ser diferente da atual.'
  return email ? '' : 'Sessão sem senha (dispositivo). Saia e entre com seu usuário.'
}

interface Props {
  open: boolean
  onClose: () => void
}

/** Montada de novo a cada abertura: fechar apaga o que foi digitado. */
export const TrocarMinhaSenha = ({ open, onClose }: Props) => open && <TrocaAberta onClose={onClose} />

function TrocaAberta({ onClose }: Pick<Props, 'onClose'>) {
  const notify = useToast()
  const [senhas, setSenhas] = useState(VAZIAS)
  const [mostrar, setMostrar] = useState(false)
  const [erro, setErro] = useState('')
  const [ocupado, setOcupado] = useState(false)
  const falta = Object.values(senhas).includes('')

  async function trocar() {
    const conta = autenticacao()
    const problema = problemaNasSenhas(senhas, conta.usuario?.email)
    setErro(problema)
    if (problema) return
    setOcupado(true)
    try {
      await conta.reautenticar(senhas.atual)
      await conta.trocarSenha(senhas.nova)
      notify('Senha alterada! Use a nova senha no próximo acesso.')
      onClose()
    } catch (falha) {
      setErro(textoDaRecusa(falha))
    } finally {
      setOcupado(false)
    }
  }

  const campo = (nome: keyof Senhas) => ({
    type: mostrar ? 'text' : 'password',
    autoComplete: nome === 'atual' ? 'current-password' : 'new-password',
    value: senhas[nome],
    onChange: (evento: { target: { value: string } }) => setSenhas({ ...senhas, [nome]: evento.target.value }),
  })
  const aoTeclar = (evento: KeyboardEvent) => {
    if (evento.key === 'Enter' && !ocupado && !falta) void trocar()
  }

  return (
    <Janela
      open
      onClose={onClose}
      title="Trocar Minha Senha"
      footer={
        <Botao disabled={ocupado || falta} onClick={trocar}>
          {ocupado ? 'Trocando…' : 'Trocar senha'}
        </Botao>
      }
    >
      <div className="flex flex-col gap-4">
        <p className="text-sm leading-5 text-slate-600">
          Recebeu uma senha padrão? Troque agora por uma só sua. A senha nova vale no sistema e no aplicativo — ninguém
          além de você fica sabendo dela.
        </p>
        <CampoForm label="Senha atual" required>
          <CampoTexto {...campo('atual')} autoFocus placeholder="A senha que você usa hoje" />
        </CampoForm>
        <CampoForm label="Nova senha" required hint="Mínimo de 6 caracteres.">
          <CampoTexto {...campo('nova')} placeholder="Sua nova senha" />
        </CampoForm>
        <CampoForm label="Confirmar nova senha" required>
          <CampoTexto {...campo('confirmacao')} placeholder="Repita a nova senha" onKeyDown={aoTeclar} />
        </CampoForm>
        <Botao
          variante="fantasma"
          className="self-start"
          icone={mostrar ? <EyeOff aria-hidden size={16} /> : <Eye aria-hidden size={16} />}
          onClick={() => setMostrar(!mostrar)}
        >
          {mostrar ? 'Esconder senhas' : 'Mostrar senhas'}
        </Botao>
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
      </div>
    </Janela>
  )
}
