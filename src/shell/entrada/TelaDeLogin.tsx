import { type FormEvent, useState } from 'react'
import { CampoForm } from '../../data/ui/formulario/CampoForm'
import { CampoTexto } from '../../data/ui/formulario/CampoTexto'
import { Botao } from '../../data/ui/pagina/Botao'
import { mensagemDeErro } from '../erros/frases'
import { useAuth } from '../inicio/contexto'
import { marcarSessaoViva } from '../sessao/vigia'

export function TelaDeLogin() {
  const { signIn } = useAuth()
  const [email, setEmail] = useState('')
  const [senha, setSenha] = useState('')
  const [erro, setErro] = useState('')
  const [ocupado, setOcupado] = useState(false)

  const enviarLogin = async (evento: FormEvent) => {
    evento.preventDefault()
    setErro('')
    setOcupado(true)
    try {
      marcarSessaoViva(Date.now())
      await signIn(email.trim(), senha)
    } catch (falha) {
      setErro(mensagemDeErro(falha, 'entrar'))
    } finally {
      setOcupado(false)
    }
  }

  return (
    <main className="flex min-h-dvh items-center justify-center bg-slate-50 p-4">
      <form onSubmit={enviarLogin} className="cartao flex w-full max-w-sm flex-col gap-4 p-6">
        <h1 className="text-lg font-semibold">Entrar</h1>
        <CampoForm label="E-mail" required>
          <CampoTexto type="email" autoComplete="username" value={email} onChange={e => setEmail(e.target.value)} />
        </CampoForm>
        <CampoForm label="Senha" required>
          <CampoTexto
            type="password"
            autoComplete="current-password"
            value={senha}
            onChange={e => setSenha(e.target.value)}
          />
        </CampoForm>
        {erro && (
          <p role="alert" className="text-sm text-red-700">
            {erro}
          </p>
        )}
        <Botao type="submit" disabled={ocupado}>
          Entrar
        </Botao>
      </form>
    </main>
  )
}
