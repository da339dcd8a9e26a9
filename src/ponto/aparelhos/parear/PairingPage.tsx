/*
 * Turns the tablet it is opened on into a clock, from a typed ID and code. Submitting calls
 * `parear(false)`, which goes through `parearAparelho` inside `gravar`; a refusal either becomes
 * an error text or, when its details allow replacing, a second button that repeats the attempt
 * with `parear(true)`. A successful pairing is kept in `pareado`, and the page moves on once the
 * session profile carries the same `dispositivoId`.
 */
import { ErroDaNuvem } from '@nuvem/comum/erros'
import { TabletSmartphone } from 'lucide-react'
import { type FormEvent, useEffect, useState } from 'react'
import { Navigate } from 'react-router'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { type PareamentoDoAparelho, tomarAvisoDoPareamento } from '@/shell/aparelho/vinculo'
import { TelaCheia, TextoDaTela } from '@/shell/inicio/telasDeBloqueio'
import { parearAparelho } from './parearAparelho'

const CAMPO_DE_CODIGO = {
  required: true,
  maxLength: 64,
  autoComplete: 'off',
  autoCapitalize: 'characters',
  spellCheck: false,
  className: 'text-center font-mono text-xl tracking-widest uppercase',
}

/**
 * Codes whose own message is shown to the person as it came. A failure with another code, or one
 * that is not an `ErroDaNuvem`, goes through `mensagemDeErro` instead.
 */
const RECUSAS_EXPLICADAS = new Set(['not-found', 'resource-exhausted', 'auth/too-many-requests'])

/**
 * `details` may be absent, hence the optional access: an error without it offers no replacement.
 * The type predicate lets the caller read `falha.message` without a cast.
 */
const ofereceSubstituir = (erro: unknown): erro is ErroDaNuvem =>
  erro instanceof ErroDaNuvem && !!(erro.details as { podeSubstituir?: true } | undefined)?.podeSubstituir

const motivoDaRecusa = (erro: unknown): string =>
  erro instanceof ErroDaNuvem && RECUSAS_EXPLICADAS.has(erro.code)
    ? erro.message
    : mensagemDeErro(erro, 'parear o aparelho')

export function PairingPage() {
  const { user, profile } = useAuth()
  const [deviceId, setDeviceId] = useState('')
  const [codigo, setCodigo] = useState('')
  const [aviso, setAviso] = useState<string | null>(null)
  const [erro, setErro] = useState('')
  const { gravar, gravando } = useGravacao({ frase: motivoDaRecusa, mostrarErro: setErro })
  // Set after a successful pairing and not cleared here, so both buttons stay disabled between the
  // answer and the arrival of the matching profile.
  const [pareado, setPareado] = useState<PareamentoDoAparelho | null>(null)
  const [semSinal, setSemSinal] = useState('')
  // The empty dependency list takes the notice on mount, and state holds it across later renders.
  // When nothing was left behind, `aviso` stays null and no box is drawn.
  useEffect(() => {
    const deixado = tomarAvisoDoPareamento()
    if (deixado) setAviso(deixado)
  }, [])

  // Só com o perfil novo em mãos: antes dele, a guarda do relógio devolveria o tablet para cá.
  if (pareado && profile?.dispositivoId === pareado.dispositivoId)
    return <Navigate to={pareado.tipo === 'eventos' ? '/evento-relogio' : '/relogio'} replace />

  // Depois de pareado, espera-se o perfil novo com o botão parado.
  const pareando = gravando || !!pareado
  const parear = (substituir: boolean) =>
    void gravar(async () => {
      // A new attempt withdraws the previous offer to replace, so the button cannot linger beside
      // an answer that no longer offers it.
      setSemSinal('')
      try {
        setPareado(await parearAparelho(deviceId, codigo, substituir))
        return ''
      } catch (falha) {
        // Other failures are thrown on to `gravar`, which was given `motivoDaRecusa` for the
        // wording and `setErro` for showing it. The replaceable case is handled here because it
        // needs a button and not just a text.
        if (!ofereceSubstituir(falha)) throw falha
        setSemSinal(falha.message)
        return null
      }
    })
  function aoEnviar(evento: FormEvent) {
    // Without this the browser would submit the form itself and reload the page, losing the typed
    // values and the attempt.
    evento.preventDefault()
    parear(false)
  }

  return (
    <TelaCheia icone={<TabletSmartphone size={40} className="text-marca-600" />} titulo="Parear este aparelho">
      <TextoDaTela>
        Digite o ID e o código que aparecem no cartão do aparelho, em Dispositivos de Ponto ou, se é o tablet de uma
        casa de eventos, em Aparelhos de Check-in.
      </TextoDaTela>
      <form onSubmit={aoEnviar} className="flex w-full flex-col gap-4 text-left">
        {aviso && <Aviso papel="status">{aviso}</Aviso>}
        {user && !user.isAnonymous && (
          <Aviso gravidade="info">Ao parear, a conta de {profile?.nome ?? user.email} sai deste aparelho.</Aviso>
        )}
        <CampoForm label="ID do aparelho">
          <CampoTexto {...CAMPO_DE_CODIGO} value={deviceId} aoMudar={setDeviceId} />
        </CampoForm>
        <CampoForm label="Código">
          <CampoTexto {...CAMPO_DE_CODIGO} value={codigo} aoMudar={setCodigo} />
        </CampoForm>
        {erro && (
          <Aviso gravidade="impede" papel="alert">
            {erro}
          </Aviso>
        )}
        {semSinal && (
          <Aviso
            papel="alert"
            acoes={
              <Botao variante="secundario" disabled={pareando} onClick={() => parear(true)}>
                Substituir mesmo assim
              </Botao>
            }
          >
            {semSinal}
          </Aviso>
        )}
        <Botao type="submit" disabled={pareando}>
          {pareando ? 'Pareando…' : 'Parear'}
        </Botao>
      </form>
      <LinkDeRota to="/login">Entrar com usuário e senha</LinkDeRota>
    </TelaCheia>
  )
}
