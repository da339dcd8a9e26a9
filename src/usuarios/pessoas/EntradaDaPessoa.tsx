/*
 * Changes the username, e-mail and password of an account directly, apart from the permissions
 * draft. Username and e-mail are written together by `atualizar`, which merges what was typed with
 * what the profile holds now and, on one's own account, demands the current password first.
 * Passwords take two paths: someone else's is replaced by a provisional one in `redefinir`, which
 * hands it to the parent, while one's own is changed in `TrocarMinhaSenha`.
 */
import { autenticacao } from '@nuvem/cliente/contas'
import { useState } from 'react'
import { juntarEdicoes } from '@/data/gravacao/juntarEdicoes'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Botao } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { normalizarLogin } from '@/shell/entrada/enderecoInterno'
import { TrocarMinhaSenha } from '@/shell/entrada/TrocarMinhaSenha'
import type { Membro } from '../grupos/membros'
import { fraseDaConta, fraseDoLink, mudarAcesso, redefinirSenha } from './contas'
import { entradaDaPessoa } from './destinatario'

interface Props {
  perfil: Membro
  aoRedefinir: (senha: string) => void
}

/** Usuário, e-mail e senha valem na hora: moram na conta, e não no formulário de permissões. */
export function EntradaDaPessoa({ perfil, aoRedefinir }: Props) {
  const notify = useToast()
  const { uid } = useAuth()
  const souEu = perfil.id === uid
  const { form, salvo, mudar, recomecar } = useRascunho(() => entradaDaPessoa(perfil))
  const { usuario, email } = form
  const [senha, setSenha] = useState('')
  const [senhaAtual, setSenhaAtual] = useState('')
  const acesso = useGravacao({ frase: erro => fraseDaConta(erro, 'Erro ao atualizar o acesso.') })
  const daSenha = useGravacao({ frase: erro => fraseDaConta(erro, 'Erro ao redefinir a senha.') })
  // The two writes have separate states so each button shows its own progress, but either one
  // disables both buttons, which keeps two changes to the same account from overlapping.
  const fazendo = acesso.gravando || daSenha.gravando
  const [trocandoAMinha, setTrocandoAMinha] = useState(false)

  // Cleaned before the merge, so that spaces around an untouched e-mail don't pass for an edit.
  const digitada = { usuario: normalizarLogin(usuario), email: email.trim() }
  // O usuário e o e-mail vão juntos: o que não se mexeu aqui é o que está guardado agora.
  const { usuario: login, email: endereco } = juntarEdicoes(salvo, digitada, entradaDaPessoa(perfil))
  // Checks the merged values, not the typed ones. If the username is cleared here while a
  // colleague adds an e-mail to the same profile, the merge still has that e-mail and the check
  // passes.
  const errosDoAcesso = useErrosDoFormulario(() => ({
    usuario: !login && !endereco && 'A conta precisa de ao menos um: usuário ou e-mail.',
    senhaAtual: souEu && !senhaAtual && 'Digite a sua senha atual.',
  }))
  // Counts characters as typed, spaces included: five are refused, six pass.
  const errosDaSenha = useErrosDoFormulario(() => ({
    senha: senha.length < 6 && 'A nova senha precisa de 6+ caracteres.',
  }))

  async function atualizar() {
    if (errosDoAcesso.cobrarErros()) return
    await acesso.gravar(async () => {
      // Must come before `mudarAcesso`: a wrong password throws here and the account stays as it
      // was.
      if (souEu) await autenticacao().reautenticar(senhaAtual)
      const link = await mudarAcesso(perfil.id, { usuario: login, email: endereco })
      // Cleared only after success, so a failed attempt can be corrected in the field, and the
      // next change asks for the password again.
      setSenhaAtual('')
      // Makes the written values the new starting point; otherwise the next merge would still take
      // them for unsaved edits.
      recomecar({ usuario: login, email: endereco })
      // With username `ana` and an e-mail that needs no link, the sentence joins both with `OU`.
      // When a link comes back, the e-mail is left out here and `fraseDoLink` speaks of it
      // instead.
      const comQue = [login && `usuário "${login}"`, !link && endereco && `e-mail ${endereco}`].filter(Boolean)
      const frases = [comQue.length > 0 && `Agora entra com ${comQue.join(' OU ')}.`, link && fraseDoLink(link)]
      notify(['Acesso atualizado!', ...frases].filter(Boolean).join(' '), link?.falha ? 'error' : 'success')
      // `perfil` is the one from the render in which the click happened, so this compares with the
      // e-mail from before the write.
      if (souEu && endereco !== entradaDaPessoa(perfil).email)
        notify('Você alterou o PRÓPRIO e-mail de acesso — pode precisar entrar de novo.', 'error')
      return ''
    })
  }

  async function redefinir() {
    if (errosDaSenha.cobrarErros()) return
    await daSenha.gravar(async () => {
      await redefinirSenha(perfil.id, senha)
      // Runs after the reset has been accepted, so a failed one hands nothing to the parent and
      // leaves the typed password in the field.
      aoRedefinir(senha)
      setSenha('')
      return 'Senha redefinida! Use "Convite de acesso" para mandar tudo pronto no WhatsApp.'
    })
  }

  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Usuário" error={errosDoAcesso.erros.usuario}>
          <CampoTexto
            value={usuario}
            autoComplete="off"
            autoCapitalize="none"
            spellCheck={false}
            aoMudar={usuario => mudar({ usuario, email })}
          />
        </CampoForm>
        <CampoForm label="E-mail">
          <CampoTexto type="email" value={email} autoComplete="off" aoMudar={email => mudar({ usuario, email })} />
        </CampoForm>
        {souEu && (
          <CampoForm label="Senha atual" error={errosDoAcesso.erros.senhaAtual}>
            <CampoTexto
              type="password"
              value={senhaAtual}
              autoComplete="current-password"
              placeholder="Para trocar o usuário ou o e-mail"
              aoMudar={setSenhaAtual}
            />
          </CampoForm>
        )}
      </GradeDoFormulario>
      <Botao variante="secundario" className="self-start" disabled={fazendo} onClick={atualizar}>
        {acesso.gravando ? 'Atualizando…' : 'Atualizar usuário e e-mail'}
      </Botao>
      {souEu ? (
        <>
          <Botao variante="secundario" className="self-start" onClick={() => setTrocandoAMinha(true)}>
            Trocar a minha senha
          </Botao>
          <TrocarMinhaSenha open={trocandoAMinha} aoFechar={() => setTrocandoAMinha(false)} />
        </>
      ) : (
        <div className="flex flex-wrap items-end gap-2">
          <CampoForm
            label="Nova senha provisória"
            error={errosDaSenha.erros.senha}
            className="flex-1 basis-56 sm:max-w-xs"
          >
            <CampoTexto
              value={senha}
              autoComplete="off"
              spellCheck={false}
              placeholder="6 caracteres ou mais"
              aoMudar={setSenha}
            />
          </CampoForm>
          <Botao variante="secundario" disabled={fazendo || !senha} onClick={redefinir}>
            {daSenha.gravando ? 'Redefinindo…' : 'Redefinir a senha'}
          </Botao>
        </div>
      )}
    </>
  )
}
