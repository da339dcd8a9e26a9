/*
 * Shows the state of the Focus account and lets those with permission store its token or
 * regenerate the webhook secret. The card holds the only copy of the situation: it is read on
 * mount and by the refresh button, and both forms replace it with what the server returns. That
 * way an action updates the texts and the available buttons without another read. Reading errors
 * stay in the card, while the actions report through the shared request hook.
 */
import { LoaderCircle } from 'lucide-react'
import { type FormEvent, useCallback, useEffect, useState } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import { Botao } from '@/data/ui/pagina/Botao'
import { CabecalhoDoCartao } from '@/data/ui/pagina/Cartao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { resultadoDoSegredoNovo, type SituacaoDoProvedor } from './intermediario'
import { mensagemDoNfse } from './mensagemDoNfse'
import { guardarTokenDoProvedor, lerSituacaoDoProvedor, regerarSegredoDoAviso } from './pedirAoFiscal'
import { usePedidoFiscal } from './usePedidoFiscal'

const Situacao = ({ situacao: { focus, webhook } }: { situacao: SituacaoDoProvedor }) => (
  <>
    <p>
      Token Master da conta:{' '}
      {focus.master ? (
        `cadastrado (${focus.master.dica}${focus.master.por ? `, por ${focus.master.por}` : ''})`
      ) : (
        <strong className="font-medium text-amber-800">não cadastrado</strong>
      )}
    </p>
    <p>
      Aviso automático (webhook):{' '}
      {webhook.configurado
        ? 'segredo criado — cadastrado na Focus junto com o certificado'
        : 'nasce junto com o primeiro token'}
      . Sem ele, o sistema consulta a cada 10 minutos.
    </p>
    {webhook.problema && (
      <Aviso gravidade="impede">
        <strong className="block font-medium">O aviso automático está PARADO</strong>
        {webhook.problema}
      </Aviso>
    )}
  </>
)

/**
 * Receives the situation the server returned after the action; the card passes its own state
 * setter here.
 */
type ComSituacaoNova = { aoMudar: (situacao: SituacaoDoProvedor) => void }

function BotaoDoSegredo({ aoMudar }: ComSituacaoNova) {
  const { ocupado, pedir, avisar } = usePedidoFiscal()
  async function regerar() {
    const confirmou = await pedirConfirmacao({
      titulo: 'Gerar um segredo novo para o aviso automático?',
      tom: 'atencao',
      mensagem:
        'O sistema gera outro segredo e recadastra o aviso na Focus, empresa por empresa. Use quando o segredo atual não abre o aviso.',
      aviso: 'O segredo antigo deixa de valer na hora.',
      confirmar: 'Gerar o segredo novo',
      cancelar: 'Voltar',
    })
    // Leaving the dialog must stop here, because the old secret stops working as soon as the
    // request goes through.
    if (!confirmou) return
    await pedir(async () => {
      // The answer brings the new situation and the outcome per company. The situation goes to the
      // card first, then resultadoDoSegredoNovo turns the outcomes into the arguments of the
      // notice.
      const { status, empresas } = await regerarSegredoDoAviso()
      aoMudar(status)
      avisar(...resultadoDoSegredoNovo(empresas))
    })
  }
  const icone = ocupado && <LoaderCircle aria-hidden size={14} className="animate-spin" />
  return (
    <Botao variante="escritorio" className="self-start" icone={icone} disabled={ocupado} onClick={regerar}>
      Regerar o segredo e recadastrar o aviso
    </Botao>
  )
}

/**
 * The token lives in this component's state just while it is being typed or sent. Surrounding
 * spaces are trimmed at each change, so a pasted line break or blank does not go along, and a
 * field with only spaces keeps the button disabled.
 */
function CampoDoToken({ aoMudar }: ComSituacaoNova) {
  const { ocupado, pedir, avisar } = usePedidoFiscal()
  const [token, setToken] = useState('')
  function guardar(gesto: FormEvent) {
    // Without this the browser would submit the form itself and reload the page.
    gesto.preventDefault()
    pedir(async () => {
      aoMudar(await guardarTokenDoProvedor({ tipo: 'master', token }))
      // Reached after the server accepted the token. On failure the field keeps its text, so the
      // person can try again without pasting it anew.
      setToken('')
      avisar('Token Master guardado (cifrado). Agora envie o certificado de cada empresa.', 'success')
    })
  }
  return (
    <form onSubmit={guardar} className="flex flex-wrap items-end gap-3">
      <CampoForm label="Colar o Token Master" className="w-80 max-w-full">
        <CampoTexto
          type="password"
          autoComplete="new-password"
          value={token}
          aoMudar={texto => setToken(texto.trim())}
        />
      </CampoForm>
      <Botao type="submit" variante="secundario" disabled={!token || ocupado}>
        Guardar
      </Botao>
    </form>
  )
}

export function CartaoDoIntermediario({ podeMudar }: { podeMudar: boolean }) {
  // Undefined until the first read arrives. That is what separates the skeleton from the real
  // content and keeps the secret button hidden until the webhook is known to be configured.
  const [situacao, setSituacao] = useState<SituacaoDoProvedor>()
  const [erro, setErro] = useState('')
  // The empty dependency list keeps this function the same between renders; otherwise the effect
  // below would run after each one and read again without end.
  const carregar = useCallback(() => {
    setErro('')
    // The second argument handles a failed read. The last situation is not cleared, so when a
    // refresh fails the error appears above the data already on screen.
    lerSituacaoDoProvedor().then(setSituacao, falha => setErro(mensagemDoNfse(falha)))
  }, [])
  // The effect can take the function directly because its body returns nothing; a returned promise
  // would be mistaken for a cleanup.
  useEffect(carregar, [carregar])
  const atualizar = (
    <Botao variante="fantasma" onClick={carregar}>
      atualizar
    </Botao>
  )
  return (
    <SecaoDaPagina>
      <CabecalhoDoCartao
        apoio="Este servidor guarda o token, mas ainda não emite nem cadastra nada por este caminho: emita direto pelo Emissor Nacional."
        acoes={atualizar}
      >
        Provedor: Focus NFe (intermediário)
      </CabecalhoDoCartao>
      <div className="flex flex-col gap-2 text-sm text-slate-700">
        {erro && <Aviso gravidade="impede">{erro}</Aviso>}
        {situacao ? <Situacao situacao={situacao} /> : !erro && <Esqueleto linhas={2} />}
        {podeMudar && situacao?.webhook.configurado && <BotaoDoSegredo aoMudar={setSituacao} />}
        <p className="text-xs text-slate-600">
          O token é a chave da conta da sua empresa na Focus: cole AQUI (nunca em conversa ou e-mail). Ele é guardado
          cifrado e nunca volta para a tela — só os 4 últimos caracteres, para você conferir.
        </p>
        {podeMudar && <CampoDoToken aoMudar={setSituacao} />}
      </div>
    </SecaoDaPagina>
  )
}
