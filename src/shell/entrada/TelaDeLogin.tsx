/*
 * Renders the sign-in page, with a decorative front beside or above a form that has two modes:
 * company code plus user name, or e-mail. The starting mode and company come from an invitation in
 * the address, the page the person was heading to, or what this device remembers. Both modes share
 * one form object, so switching between them keeps what was typed. Submitting hands that object
 * and signIn to enviarLogin and displays the text it resolves to. A scanned QR code can fill in
 * the company, and the forgotten password link carries the typed address and destination along.
 */
import { Eye, EyeOff, QrCode } from 'lucide-react'
import { type FormEvent, lazy, type ReactNode, Suspense, useEffect, useRef, useState } from 'react'
import { Link, useLocation, useSearchParams } from 'react-router'
import { ficouPorEnviar } from '@/data/offline/porEnviar'
import { juntarClasses } from '@/data/texto/basico'
import { Dito } from '@/data/ui/avisos/Dito'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao, BotaoIcone } from '@/data/ui/pagina/Botao'
import { useAuth } from '@/sessao/contexto'
import { identidadePadrao } from '../identidade/identidade'
import { useTituloDaAba } from '../inicio/tituloDaAba'
import { AnimacaoDaEntrada } from './AnimacaoDaEntrada'
import { normalizarCodigoDaEmpresa } from './enderecoInterno'
import { enviarLogin, type FormularioDeLogin, type ModoDeEntrada } from './enviarLogin'
import { lembrado } from './lembranca'
import { useCapsLock } from './useCapsLock'

/**
 * The scanner is loaded the first time it is rendered, which happens after the QR button is
 * pressed, so the camera code doesn't weigh on the first page load. React's lazy expects a default
 * export, hence the wrapping of the named one.
 */
const LeitorDoQrDaEmpresa = lazy(async () => ({
  default: (await import('./LeitorDoQrDaEmpresa')).LeitorDoQrDaEmpresa,
}))

/**
 * The Record type makes the compiler demand a label here for any mode added to ModoDeEntrada.
 */
const MODOS: Readonly<Record<ModoDeEntrada, string>> = { empresa: 'Empresa e usuário', email: 'E-mail' }

/** O contador atende várias empresas, e de nenhuma tem um código. */
const vaiAosContadores = (voltarPara: unknown) => typeof voltarPara === 'string' && voltarPara.startsWith('/contador')

/**
 * An invitation outranks the other hints, because it names a company and that field exists just in
 * company mode. With an invitation the mode is empresa even if e-mail was used last time; without
 * one, a destination such as /contador/notas or a remembered e-mail mode selects email.
 */
function formularioInicial(doConvite: string | null, voltarPara: unknown): FormularioDeLogin {
  const pelaConta = vaiAosContadores(voltarPara) || lembrado('modo') === 'email'
  const modo = !doConvite && pelaConta ? 'email' : 'empresa'
  // Filled in for both modes, so a person who starts with e-mail and switches finds the company
  // code ready.
  const empresa = normalizarCodigoDaEmpresa(doConvite ?? lembrado('empresa'))
  return { modo, empresa, usuario: '', email: '', senha: '' }
}

export function TelaDeLogin() {
  useTituloDaAba('Entrar')
  return (
    <div className="flex min-h-dvh flex-col bg-white lg:flex-row">
      <Fachada />
      <main className="relative z-1 flex flex-1 items-start justify-center rounded-t-3xl bg-white px-5 pt-6 pb-8 max-lg:-mt-6 sm:px-8 lg:items-center lg:py-10">
        <Formulario />
      </main>
    </div>
  )
}

/**
 * Both sizes of the animation are in the page and the stylesheet shows one according to the screen
 * width. On narrow screens the name and slogan are hidden visually but remain available to screen
 * readers.
 */
const Fachada = () => (
  <div className="relative flex h-[clamp(8.5rem,25dvh,16rem)] shrink-0 overflow-hidden bg-slate-950 bg-[radial-gradient(85%_75%_at_50%_42%,var(--color-marca-800),transparent),radial-gradient(60%_50%_at_90%_100%,color-mix(in_oklab,var(--color-marca-600)_45%,transparent),transparent)] text-white lg:h-auto lg:flex-[1.15]">
    <div className="absolute inset-x-0 top-0 bottom-6 lg:hidden">
      <AnimacaoDaEntrada />
    </div>
    <div className="absolute inset-x-0 top-0 bottom-40 hidden lg:block">
      <AnimacaoDaEntrada grande />
    </div>
    <div className="relative mt-auto w-full px-12 pb-12 max-lg:sr-only xl:px-16">
      <p className="text-3xl font-semibold tracking-tight">{identidadePadrao.nomeExibicao}</p>
      <p className="mt-2 max-w-md text-base text-pretty text-slate-300">
        Pessoas, postos, ponto e contas da sua operação no mesmo lugar.
      </p>
    </div>
  </div>
)

/** O campo dos formulários traria junto listas e calendários, que aqui ninguém usa. */
const Campo = ({ rotulo, className, children }: { rotulo: string; className?: string; children: ReactNode }) => (
  // biome-ignore lint/a11y/noLabelWithoutControl: o campo vem dentro.
  <label className={juntarClasses('flex flex-col gap-1', className)}>
    <span className="font-medium text-slate-700">{rotulo}</span>
    {children}
  </label>
)

function Formulario() {
  const { signIn } = useAuth()
  const [busca] = useSearchParams()
  // The voltarPara value helps to choose the first mode and is passed on to the forgotten password
  // page, so the destination isn't lost on that detour.
  const { state } = useLocation()
  // The initialiser runs on the first render, so a later change of the address doesn't overwrite
  // what the person has typed.
  const [formulario, setFormulario] = useState(() => formularioInicial(busca.get('empresa'), state?.voltarPara))
  const [mostrar, setMostrar] = useState(false)
  const [erro, setErro] = useState('')
  const [aviso, setAviso] = useState('')
  const [ocupado, setOcupado] = useState(false)
  const [lendoQr, setLendoQr] = useState(false)
  const campos = useRef<HTMLFormElement>(null)
  const [porEnviar, setPorEnviar] = useState(false)
  const maiusculas = useCapsLock()
  const { modo } = formulario

  // Merges into the form as it was at this render. Two calls from the same handler would both
  // start from the same object and the second would undo the first, so pass all the changes in one
  // call.
  const mudar = (mudanca: Partial<FormularioDeLogin>) => setFormulario({ ...formulario, ...mudanca })
  // Props that tie an input to the form field of the same name. The name attribute matters beyond
  // the form itself, because focar finds the input through it.
  const campo = (nome: 'empresa' | 'usuario' | 'email' | 'senha') => ({
    name: nome,
    value: formulario[nome],
    onChange: (evento: { target: { value: string } }) => mudar({ [nome]: evento.target.value }),
  })
  // Does nothing when the field isn't on the page, as with usuario while the e-mail mode is shown.
  const focar = (nome: string) => campos.current?.querySelector<HTMLInputElement>(`[name="${nome}"]`)?.focus()
  // Runs once after mounting and picks the first input without a value: with a company code
  // already filled in, focus goes to the user name rather than to the code.
  useEffect(() => {
    // No celular, o teclado cobriria a página antes de a pessoa a ver.
    if (matchMedia('(pointer: fine)').matches)
      [...campos.current!.querySelectorAll('input')].find(({ value }) => !value)?.focus()
  }, [])

  // The warning about unsent records is a courtesy, so a failed lookup is swallowed and leaves it
  // hidden instead of disturbing the sign-in.
  useEffect(() => void ficouPorEnviar().then(setPorEnviar, () => {}), [])

  // Without preventDefault the browser would submit the form itself and reload the page. Old
  // messages go before the request, so an earlier error isn't read as the answer to this attempt.
  async function enviar(evento: FormEvent) {
    evento.preventDefault()
    setErro('')
    setAviso('')
    setOcupado(true)
    // The resolved text becomes the message as it stands, and an empty one shows nothing. The
    // button stays disabled while this waits, which holds back a second submission.
    setErro(await enviarLogin(formulario, signIn))
    setOcupado(false)
  }

  // Closes the scanner, fills in the company and moves focus to the next thing to type. The
  // scanner is opened from company mode, where the user name field is already on the page, so it
  // can take focus at once. The notice tells the person what was filled in while the camera
  // covered the form.
  function receberEmpresa(empresa: string) {
    setLendoQr(false)
    mudar({ empresa })
    setAviso(`Empresa ${empresa} preenchida. Agora digite o seu usuário e a senha.`)
    focar('usuario')
  }

  return (
    <form ref={campos} onSubmit={enviar} className="flex w-full max-w-sm flex-col gap-4 lg:gap-5">
      <div>
        <h1 className="text-2xl font-semibold tracking-tight text-slate-900">Entre na sua conta</h1>
        <p className="mt-1 text-slate-600">
          {modo === 'empresa'
            ? 'O código e o usuário estão no convite que você recebeu.'
            : 'Use o e-mail cadastrado na sua conta.'}
        </p>
      </div>
      <Segmentos
        rotulo="Como entrar"
        valor={modo}
        opcoes={MODOS}
        aoMudar={novo => {
          // Messages belong to the mode in which they arose, so they are cleared on a switch; the
          // typed values are kept.
          setErro('')
          setAviso('')
          mudar({ modo: novo })
        }}
      />
      {modo === 'empresa' ? (
        <>
          <div className="flex items-end gap-2">
            <Campo rotulo="Código da empresa" className="flex-1">
              <CampoTexto
                {...campo('empresa')}
                autoComplete="organization"
                autoCapitalize="none"
                autoCorrect="off"
                spellCheck={false}
              />
            </Campo>
            <BotaoIcone
              title="Ler o QR da empresa"
              onClick={() => setLendoQr(true)}
              className="border border-slate-300 bg-white shadow-xs"
            >
              <QrCode aria-hidden size={18} />
            </BotaoIcone>
          </div>
          <Campo rotulo="Usuário">
            <CampoTexto
              {...campo('usuario')}
              autoComplete="username"
              autoCapitalize="none"
              autoCorrect="off"
              spellCheck={false}
            />
          </Campo>
        </>
      ) : (
        <Campo rotulo="E-mail">
          <CampoTexto {...campo('email')} type="email" required autoComplete="username" />
        </Campo>
      )}
      <div className="relative">
        <Campo rotulo="Senha">
          <CampoTexto
            {...campo('senha')}
            type={mostrar ? 'text' : 'password'}
            required
            autoComplete="current-password"
            className="pr-11"
          />
        </Campo>
        <BotaoIcone
          title={mostrar ? 'Esconder a senha' : 'Mostrar a senha'}
          onClick={() => setMostrar(!mostrar)}
          className="absolute top-6 right-0"
        >
          {mostrar ? <EyeOff aria-hidden size={18} /> : <Eye aria-hidden size={18} />}
        </BotaoIcone>
        <p role="status" className="text-xs leading-4 text-amber-800">
          {maiusculas && <span className="mt-1.5 block">Caps Lock está ligado.</span>}
        </p>
      </div>
      {porEnviar && (
        <Dito className="rounded-md bg-amber-50 px-3 py-2.5 text-amber-950">
          Há registros neste aparelho que ainda não chegaram ao servidor. Eles seguem quando quem os fez entrar de novo.
        </Dito>
      )}
      {erro && (
        <p role="alert" className="rounded-md bg-red-50 px-3 py-2.5 text-red-900">
          {erro}
        </p>
      )}
      {aviso && <Dito className="rounded-md bg-emerald-50 px-3 py-2.5 text-emerald-900">{aviso}</Dito>}
      <Botao type="submit" disabled={ocupado} className="min-h-11 text-base">
        {ocupado ? 'Entrando…' : 'Entrar'}
      </Botao>
      <Link
        to="/esqueci-a-senha"
        state={{
          email: formulario.email || (formulario.usuario.includes('@') ? formulario.usuario : ''),
          voltarPara: state?.voltarPara,
        }}
        className="alvo self-center font-medium text-marca-700 underline-offset-2 hover:underline"
      >
        Esqueci a senha
      </Link>
      {lendoQr && (
        <Suspense>
          <LeitorDoQrDaEmpresa aoLer={receberEmpresa} aoFechar={() => setLendoQr(false)} />
        </Suspense>
      )}
    </form>
  )
}
