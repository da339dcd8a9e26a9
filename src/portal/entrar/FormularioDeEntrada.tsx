/*
 * Runs the portal's entry screen in three modes: signing in, creating a password with an e-mailed
 * code, and creating one from a link. A submit first checks the fields, then calls the server, and
 * each step hands back an error text, with an empty one meaning success. In 'cadastro' the form
 * has two stages, since the code must be requested before the code and password fields appear.
 * Creating a password ends by signing in through aoEntrar, which the parent supplies.
 */
import { type FormEvent, type ReactNode, useEffect, useRef, useState } from 'react'
import { comPontoFinal } from '@/data/texto/basico'
import { cpfValido, formatarCpf } from '@/data/texto/documento'
import { Dito } from '@/data/ui/avisos/Dito'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Botao } from '@/data/ui/pagina/Botao'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { caminhoDoPortal } from '@/sessao/ajustes'
import { type ClasseDoErro, classeDoErro } from '@/sessao/erros/classes'
import { type ModoDaEntrada, problemaDaSenhaDoPortal } from './acesso'
import { CampoDaSenha } from './CampoDaSenha'
import { chamarPortalEntrada, mensagemDaEntrada, recusaDaSenha } from './chamarPortalEntrada'
import { ErroDaEntrada } from './ErroDaEntrada'
import { MolduraDaEntrada } from './MolduraDaEntrada'
import { RotuloDoCampo } from './RotuloDoCampo'

interface Props {
  org: string
  modo: ModoDaEntrada
  token: string
  /** O que a última saída deixou dito. */
  recado: string
  /**
   * Must reject when entry fails: the form takes any fulfilled promise as success and turns a
   * rejection into the message shown.
   */
  aoEntrar: (cpf: string, senha: string, compartilhado: boolean) => Promise<void>
}

/**
 * Worded as a condition because the form only learns that the request went through, not whether a
 * code was sent.
 */
const CODIGO_PEDIDO =
  'Se o seu e-mail está no cadastro da empresa, o código chega nele em instantes. Se não chegar, peça um link ao RH.'

const TEXTOS: Readonly<Record<ModoDaEntrada, { titulo: string; apoio: string; botao: string }>> = {
  entrar: {
    titulo: 'Portal do Colaborador',
    apoio: 'Contracheques, ponto, férias e pedidos ao RH.',
    botao: 'Entrar',
  },
  cadastro: {
    titulo: 'Criar a senha',
    apoio: 'Para o primeiro acesso, ou para quem esqueceu a senha. Mandamos um código para o seu e-mail.',
    botao: 'Criar a senha e entrar',
  },
  link: {
    titulo: 'Criar a senha',
    apoio: 'Confirme o seu CPF e crie a senha com que vai entrar no portal.',
    botao: 'Criar a senha e entrar',
  },
}

/**
 * With these two classes the request may or may not have taken effect. An invitation is then not
 * declared bad, and a password is treated as possibly created.
 */
const SEM_RESPOSTA: ReadonlySet<ClasseDoErro> = new Set(['unavailable', 'deadline-exceeded'])
const ficouSemResposta = (falha: unknown): boolean => SEM_RESPOSTA.has(classeDoErro(falha))

/**
 * O convite se confere antes de pedir qualquer coisa: quem chega com um link vencido não digita à toa. Sem sinal não se sabe,
 * e quem o confere é o envio.
 */
function useConvite(org: string, token: string) {
  // Empty while the check runs, and also when it got no response, so the form stays usable. A
  // company name or an error comes only from a definite reply.
  const [convite, setConvite] = useState<{ empresa?: string; erro?: string }>({})
  useEffect(() => {
    // Modes without a token have no invitation to check.
    if (!token) return
    let naTela = true
    chamarPortalEntrada({ acao: 'abrirLink', org, token }).then(
      ({ empresa }) => naTela && setConvite({ empresa }),
      falha => naTela && !ficouSemResposta(falha) && setConvite({ erro: mensagemDaEntrada(falha) }),
    )
    // Stops a late reply from writing state after the screen has gone or the token has changed.
    return () => {
      naTela = false
    }
  }, [org, token])
  return convite
}

export function FormularioDeEntrada({ org, modo, token, recado, aoEntrar }: Props) {
  // Kept in its formatted form and cut to 14 characters, the length of '529.982.247-25'. That same
  // text is what goes to the server and to aoEntrar.
  const [cpf, setCpf] = useState('')
  const [senha, setSenha] = useState('')
  const [codigo, setCodigo] = useState('')
  const [compartilhado, setCompartilhado] = useState(false)
  // Moves 'cadastro' to its second stage and makes the CPF read-only, so the code is used with the
  // CPF it was requested for.
  const [codigoPedido, setCodigoPedido] = useState(false)
  const [erro, setErro] = useState('')
  const [ocupado, setOcupado] = useState(false)
  /** O link e o código servem uma vez: se a resposta se perdeu, ou só a entrada falhou, a senha já pode existir. */
  const talvezCriada = useRef(false)
  const convite = useConvite(org, token)
  const cria = modo !== 'entrar'
  // True only in the first stage of 'cadastro'. It decides which fields appear, what is checked,
  // what the button says and which call a submit makes.
  const faltaPedir = modo === 'cadastro' && !codigoPedido
  const { titulo, apoio, botao } = TEXTOS[modo]

  // Returns the first thing to correct, or an empty string when the form can be sent.
  function problema(): string {
    if (!cpfValido(cpf)) return 'Confira o CPF: os números não batem.'
    // The code and password fields are not on screen at this stage, so a valid CPF is enough.
    if (faltaPedir) return ''
    if (modo === 'cadastro' && !codigo.trim()) return 'Digite o código que chegou no seu e-mail.'
    // The rules for a good password apply only when creating one. When signing in, it just has to
    // be filled in, and the server decides.
    return cria ? problemaDaSenhaDoPortal(senha) : senha ? '' : 'Digite a sua senha.'
  }

  // Estas três devolvem o que impediu, ou "".
  const pedirCodigo = () =>
    chamarPortalEntrada({ acao: 'pedirCodigo', org, cpf }).then(() => {
      setCodigoPedido(true)
      return ''
    }, mensagemDaEntrada)
  const entrar = () => aoEntrar(cpf, senha, compartilhado).then(() => '', recusaDaSenha)
  async function criarSenhaEEntrar(): Promise<string> {
    // When an earlier attempt may have created the password, entry is tried first. For example,
    // senhaPeloLink ends in 'unavailable', the person presses again, and if entry works the link
    // is not sent a second time. If entry fails, its message is dropped and creation goes ahead.
    if (talvezCriada.current && !(await entrar())) return ''
    try {
      if (modo === 'link') await chamarPortalEntrada({ acao: 'senhaPeloLink', org, token, cpf, senha })
      else await chamarPortalEntrada({ acao: 'senhaPeloCodigo', org, cpf, codigo, senha })
    } catch (falha) {
      // Once true it stays true: a later definite refusal does not prove that the earlier
      // unanswered attempt failed.
      talvezCriada.current ||= ficouSemResposta(falha)
      return mensagemDaEntrada(falha)
    }
    // Set before entering, because the link or code is already spent. If entry fails now, the next
    // submit begins with entry instead of creation.
    talvezCriada.current = true
    return entrar()
  }

  async function enviar(evento: FormEvent) {
    evento.preventDefault()
    // Ignores a second submit while one is in progress, which could otherwise use a single-use
    // code twice.
    if (ocupado) return
    const falta = problema()
    // Also clears the message of the previous attempt when nothing is missing.
    setErro(falta)
    if (falta) return
    setOcupado(true)
    // The chosen call gives its failure back as text rather than rejecting, so the form is
    // released on the next line in either case.
    setErro(await (faltaPedir ? pedirCodigo() : cria ? criarSenhaEEntrar() : entrar()))
    setOcupado(false)
  }

  // Goes back to the first stage, where the CPF can be edited again. The old code is cleared,
  // while the CPF and any typed password stay.
  function pedirOutro() {
    setCodigoPedido(false)
    setCodigo('')
    setErro('')
  }

  // A refused invitation replaces the form altogether and leaves the way to the normal sign-in for
  // those who already have a password.
  if (convite.erro)
    return (
      <MolduraDaEntrada titulo="Portal do Colaborador">
        <ErroDaEntrada>{convite.erro}</ErroDaEntrada>
        <p className="text-slate-700">
          Se você já criou a sua senha, <LinkDeRota to={caminhoDoPortal(org)}>entre com o CPF e ela</LinkDeRota>.
        </p>
      </MolduraDaEntrada>
    )
  return (
    <MolduraDaEntrada titulo={titulo} apoio={convite.empresa ? `${comPontoFinal(convite.empresa)} ${apoio}` : apoio}>
      {recado && <Recado>{recado}</Recado>}
      {codigoPedido && <Recado>{CODIGO_PEDIDO}</Recado>}
      <form
        noValidate
        onSubmit={enviar}
        aria-describedby={erro ? 'portal-erro' : undefined}
        className="flex flex-col gap-5"
      >
        <RotuloDoCampo rotulo="CPF">
          <CampoTexto
            name="cpf"
            value={cpf}
            aoMudar={texto => setCpf(formatarCpf(texto).slice(0, 14))}
            inputMode="numeric"
            autoComplete="username"
            readOnly={codigoPedido}
          />
        </RotuloDoCampo>
        {modo === 'cadastro' && codigoPedido && (
          <RotuloDoCampo rotulo="Código" apoio="Os números que chegaram no seu e-mail.">
            <CampoTexto
              name="codigo"
              value={codigo}
              aoMudar={setCodigo}
              inputMode="numeric"
              autoComplete="one-time-code"
              maxLength={20}
            />
          </RotuloDoCampo>
        )}
        {!faltaPedir && (
          <>
            <CampoDaSenha valor={senha} mudar={setSenha} nova={cria} />
            <label className="flex min-h-11 items-start gap-3 text-base text-slate-800">
              <input
                type="checkbox"
                checked={compartilhado}
                onChange={evento => setCompartilhado(evento.target.checked)}
                className="mt-0.5 size-5 shrink-0 accent-marca-600"
              />
              <span>
                Este aparelho não é só meu
                <span className="block text-sm text-slate-600">O portal sai sozinho e esconde os valores.</span>
              </span>
            </label>
          </>
        )}
        <ErroDaEntrada>{erro}</ErroDaEntrada>
        <Botao type="submit" disabled={ocupado} aria-busy={ocupado || undefined} className="min-h-12 text-base!">
          {faltaPedir ? 'Mandar o código' : botao}
        </Botao>
        {codigoPedido && (
          <Botao variante="fantasma" disabled={ocupado} className="min-h-12 text-base!" onClick={pedirOutro}>
            Pedir outro código
          </Botao>
        )}
      </form>
      <p className="text-slate-700">
        {cria ? (
          <LinkDeRota to={caminhoDoPortal(org)}>Já tenho senha</LinkDeRota>
        ) : (
          <LinkDeRota to={`${caminhoDoPortal(org)}/cadastro`}>Primeiro acesso, ou esqueci a senha</LinkDeRota>
        )}
      </p>
    </MolduraDaEntrada>
  )
}

/**
 * Declared after the component that uses it, which works because the component renders only once
 * the module has finished loading.
 */
const Recado = ({ children }: { children: ReactNode }) => (
  <Dito className="rounded-lg bg-slate-100 px-3 py-2.5 text-slate-800">{children}</Dito>
)
