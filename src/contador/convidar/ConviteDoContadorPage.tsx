/*
 * Opens an invitation from the token in the address, collects the accountant's registration and
 * accepts it on the server. The page component holds the result of the read and whether the
 * invitation was accepted, and shows one state at a time: reading, error, form or confirmation.
 * The form component owns what is typed, checks it, sends it with the same token, and reports
 * success through a callback so that the page switches to the confirmation. Two flags that come
 * with the invitation decide which password fields appear.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { type ChangeEvent, type FormEvent, useEffect, useState } from 'react'
import { useParams } from 'react-router'
import { UFS, type Uf } from '@/data/endereco/ufs'
import { comPontoFinal } from '@/data/texto/basico'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao, BotaoDeLink } from '@/data/ui/pagina/Botao'
import { classeDoErro } from '@/sessao/erros/classes'
import { lerFalha } from '@/sessao/erros/falha'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { textoDaFalhaNoLogin } from '@/shell/entrada/enviarLogin'
import { useTituloDaAba } from '@/shell/inicio/tituloDaAba'
import { Portao } from '../entrar/Portao'
import { Girando, Lendo } from '../Girando'
import { faltasPorCampo } from './convite'
import { PERFIS } from './perfis'
import { TERMO_DO_CONTADOR } from './termo'

const verConvite = noServidor<typeof import('./servidor/contabilVerConvite.funcao')>('contabilVerConvite')
const aceitarConvite = noServidor<typeof import('./servidor/contabilAceitarConvite.funcao')>('contabilAceitarConvite')

/**
 * Derived from the server function, so a change in what it returns surfaces here as a type error.
 */
type Convite = Awaited<ReturnType<typeof verConvite>>

/**
 * Besides being shown, this constant works as a marker: the page compares the error with it to
 * hide the retry button and offer the way into the Central instead. An error text built elsewhere
 * would not trigger that.
 */
const NAO_VALE = 'Este convite venceu, foi cancelado ou já foi usado. Peça outro ao administrador do cliente.'
/**
 * Serves both opening and accepting, so an invitation that stops being valid while the form is
 * open gets the same sentence as one that was already invalid on arrival.
 */
const frase = (erro: unknown, oQueSeFazia: string) =>
  classeDoErro(erro) === 'not-found' ? NAO_VALE : mensagemDeErro(erro, oQueSeFazia)

export function ConviteDoContadorPage() {
  const { token = '' } = useParams()
  // Null means the read is still pending; afterwards the object holds either the invitation or an
  // error text. Putting it back to null is how a retry is requested, because the effect below
  // depends on it.
  const [lido, setLido] = useState<{ convite?: Convite; erro?: string } | null>(null)
  const [aceito, setAceito] = useState(false)
  useTituloDaAba(`Convite para a ${NOME_DA_CENTRAL_CONTABIL}`)
  // The early return stops a second request once there is an answer, since storing the answer runs
  // the effect again. Retry clears the state, which lets the call through.
  useEffect(() => {
    if (lido) return
    // Each run has its own flag, and the cleanup lowers it, so an answer that arrives after the
    // page has left the screen is dropped instead of being stored.
    let aqui = true
    verConvite({ token }).then(
      convite => aqui && setLido({ convite }),
      erro => aqui && setLido({ erro: frase(erro, 'abrir o convite') }),
    )
    return () => {
      aqui = false
    }
  }, [token, lido])

  // While the read is pending both names are undefined, so none of the blocks that depend on them
  // is drawn.
  const { convite, erro } = lido ?? {}
  return (
    <div className="min-h-dvh bg-slate-50">
      <Portao titulo={aceito ? 'Convite aceito' : `Convite para a ${NOME_DA_CENTRAL_CONTABIL}`}>
        {!lido && <Lendo texto="Abrindo o convite…" />}
        {erro && <ErroComTentar mensagem={erro} aoTentar={erro === NAO_VALE ? undefined : () => setLido(null)} />}
        {convite && !aceito && <Cadastro token={token} convite={convite} aoAceitar={() => setAceito(true)} />}
        {convite && aceito && (
          <p>
            Agora você atende {comPontoFinal(convite.orgNome)} Entre com {convite.email} e a sua senha; o código do
            celular é pedido em seguida.
          </p>
        )}
        {(aceito || erro === NAO_VALE) && (
          <BotaoDeLink href="/contador" variante={aceito ? 'primario' : 'secundario'}>
            Entrar na Central
          </BotaoDeLink>
        )}
      </Portao>
    </div>
  )
}

/**
 * The password part has three shapes. Without an account, the person creates a password and
 * repeats it; with an account and pedeSenha, only the current password is asked for; with an
 * account and no pedeSenha, there is no password field and the text says the password stays the
 * same.
 */
function Cadastro({ token, convite, aoAceitar }: { token: string; convite: Convite; aoAceitar: () => void }) {
  // All fields start empty and stay in the object even when their inputs are not drawn, because
  // the whole object is sent. The state of the CRC is kept apart, as it comes from a select and
  // not from a text input.
  const [cadastro, setCadastro] = useState({ nome: '', crc: '', senha: '', senha2: '', aceite: false })
  const [uf, setUf] = useState<Uf | ''>('')
  const [erro, setErro] = useState('')
  // When the current password was asked for, failures whose code starts with auth/ get the login
  // wording, so a wrong password reads as it does on the login screen. Other failures go through
  // the page's own sentence, including the one for an invitation that no longer holds.
  const { gravar, gravando: enviando } = useGravacao({
    frase: (falha, oQueSeFazia) =>
      convite.pedeSenha && lerFalha(falha).codigo.startsWith('auth/')
        ? textoDaFalhaNoLogin(falha, 'email')
        : frase(falha, oQueSeFazia),
    mostrarErro: setErro,
  })
  // Supplies the value and change handler that tie one text input to its key in the state; the
  // result is spread onto the input.
  const campo = (nome: 'nome' | 'crc' | 'senha' | 'senha2') => ({
    value: cadastro[nome],
    // Builds on the latest state rather than the rendered one, so changes made close together do
    // not overwrite each other.
    onChange: ({ target }: ChangeEvent<HTMLInputElement>) => setCadastro(atual => ({ ...atual, [nome]: target.value })),
  })

  // Each missing item is a noun phrase that becomes a sentence: with no state chosen, uf gives 'o
  // estado do CRC' and then 'Falta o estado do CRC.'. With 'RJ' chosen, !uf is false, and the
  // false passes through as no error.
  const { erros, cobrarErros } = useErrosDoFormulario<keyof typeof cadastro | 'uf'>(() => {
    const faltas = { ...faltasPorCampo(cadastro, convite.jaTemConta, convite.pedeSenha), uf: !uf && 'o estado do CRC' }
    return Object.fromEntries(Object.entries(faltas).map(([nome, falta]) => [nome, falta && `Falta ${falta}.`]))
  })

  async function enviar(evento: FormEvent) {
    evento.preventDefault()
    // The check on uf also narrows its type: past this line the compiler knows it is a real state
    // and not the blank choice.
    if (cobrarErros() || !uf) return
    // The page moves to the confirmation only when gravar reports success. After a failure the
    // form stays mounted with everything typed, so the person can correct one field and send
    // again.
    if (await gravar(() => aceitarConvite({ token, uf, ...cadastro }).then(() => ''), 'aceitar o convite')) aoAceitar()
  }

  return (
    <form onSubmit={enviar} className="flex flex-col gap-4">
      <p>
        <strong className="font-semibold text-slate-900">{convite.orgNome}</strong> convidou {convite.email} como{' '}
        {PERFIS[convite.perfil].nome.toLowerCase()}.
        {convite.jaTemConta &&
          (convite.pedeSenha ? ' Você já tem conta.' : ' Você já tem conta: a senha continua a mesma.')}
      </p>
      <CampoForm label="Nome completo" required error={erros.nome}>
        <CampoTexto autoComplete="name" maxLength={120} {...campo('nome')} />
      </CampoForm>
      <div className="grid grid-cols-[1fr_8rem] gap-3">
        <CampoForm label="Número do CRC" required error={erros.crc}>
          <CampoTexto autoComplete="off" maxLength={30} {...campo('crc')} />
        </CampoForm>
        <CampoForm label="Estado do CRC" required error={erros.uf}>
          <Selecao value={uf} ordenar={false} aoEscolher={setUf} vazio="Escolha" opcoes={UFS} />
        </CampoForm>
      </div>
      {convite.pedeSenha && (
        <CampoForm label="A senha da sua conta" required error={erros.senha}>
          <CampoTexto type="password" autoComplete="current-password" maxLength={200} {...campo('senha')} />
        </CampoForm>
      )}
      {!convite.jaTemConta && (
        <>
          <CampoForm
            label="Crie uma senha"
            required
            error={erros.senha}
            hint="10 ou mais caracteres, com letras e números."
          >
            <CampoTexto type="password" autoComplete="new-password" maxLength={200} {...campo('senha')} />
          </CampoForm>
          <CampoForm label="Repita a senha" required error={erros.senha2}>
            <CampoTexto type="password" autoComplete="new-password" maxLength={200} {...campo('senha2')} />
          </CampoForm>
        </>
      )}
      <section className="rounded-lg border border-slate-200 bg-slate-50 px-3 pt-3 pb-1">
        <h3 className="font-semibold text-slate-900">Termo de acesso</h3>
        <ol className="mt-1 flex list-decimal flex-col gap-1 pl-5">
          {TERMO_DO_CONTADOR.map(item => (
            <li key={item}>{item}</li>
          ))}
        </ol>
        <GrupoForm label={<span className="sr-only">Aceite</span>} error={erros.aceite} className="pb-2">
          <LinhaDeMarcar checked={cadastro.aceite} aoMudar={aceite => setCadastro({ ...cadastro, aceite })}>
            Li e aceito o termo
          </LinhaDeMarcar>
        </GrupoForm>
      </section>
      {erro && <ErroComTentar mensagem={erro} />}
      <Botao type="submit" disabled={enviando} icone={enviando && <Girando />}>
        Aceitar o convite
      </Botao>
    </form>
  )
}
