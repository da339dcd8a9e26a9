/*
 * Shows which app logins belong to an employee, or offers to create one when there is none.
 * Conteudo decides what to show through a series of early returns: unsaved record, no right to
 * manage access, failed read, loading, person no longer active, and at last the creation form.
 * When logins exist it lists them with the company code and the app address, and may add a
 * reminder that face enrolment is pending. The creation form keeps its own fields and clears them
 * after success.
 */
import { onde } from '@nuvem/cliente/banco'
import { LoaderCircle, ScanFace } from 'lucide-react'
import { type FormEvent, lazy, Suspense, useState } from 'react'
import { useColecaoConferida, useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { BotaoCopiar } from '@/data/ui/pagina/BotaoCopiar'
import { LinkDeRota } from '@/data/ui/pagina/LinkDeRota'
import { SecaoDaPagina } from '@/data/ui/pagina/Pagina'
import { caminhoDoAppDeCampo, enderecoPublicoDoSistema } from '@/sessao/ajustes'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import type { PerfilDeUsuario } from '@/sessao/tipos'
import { ehEnderecoInterno } from '@/shell/entrada/enderecoInterno'
import { administraAcessos } from '@/usuarios/pessoas/administra'
import { criarConta, fraseDaConta } from '@/usuarios/pessoas/contas'
import { estaAtivaEm } from '../situacaoDaPessoa'
import type { Funcionario } from '../tipos'
import type { PropsDaAba } from './tipos'

/**
 * React's lazy needs a default export, so the named one is wrapped under that key. The chunk is
 * fetched when the modal is first rendered, which keeps the camera code out of the initial load.
 */
const FaceCaptureModal = lazy(async () => ({
  default: (await import('@/ponto/rosto/cadastro/FaceCaptureModal')).FaceCaptureModal,
}))

type Acesso = PerfilDeUsuario & { id: string }

function LinkDosUsuarios() {
  const { ator } = useAuth()
  const caminho = 'Administração → Usuários'
  // Without a signed-in actor, or without the right to open that page, the same path is shown as
  // plain text instead of a link.
  const abre = !!ator && podeAbrir(ator.role, 'usuarios', ator.permissoes, ator.isSuperAdmin)
  return abre ? <LinkDeRota to="/app/usuarios">{caminho}</LinkDeRota> : caminho
}

function AcessoAtivo({ acesso: { loginUsuario, email, role, ativo } }: { acesso: Acesso }) {
  // An internal address is left out because it is not an e-mail to show as a way in. A login 'ana'
  // with such an address gives just 'login: ana'; absent values become falsy and the filter
  // removes them before joining.
  const entradas = [
    loginUsuario && `login: ${loginUsuario}`,
    email && !ehEnderecoInterno(email) && `e-mail: ${email}`,
  ].filter(Boolean)
  // The deactivated mark needs ativo to be exactly false, so a profile without that field is shown
  // as active.
  return (
    <div className="flex flex-wrap items-center gap-x-4 gap-y-1 rounded-md border border-emerald-200 bg-emerald-50 px-3 py-2 text-sm text-emerald-950">
      <p className="min-w-0 flex-1 break-words">
        <strong className="font-semibold">✓ Acesso ativo</strong> {entradas.join(' · ')} · papel {role}
        {ativo === false && <strong className="font-semibold text-red-700"> · DESATIVADO</strong>}
      </p>
      <span className="text-xs text-emerald-800">
        senha/permissões: <LinkDosUsuarios />
      </span>
    </div>
  )
}

/**
 * The number is also written out in the error message and in the field label below, so all three
 * must change together.
 */
const MINIMO_DA_SENHA = 6
/**
 * Serves as the initial state, as the reset after success and, through typeof, as the shape of the
 * form.
 */
const VAZIO = { login: '', email: '', senha: '' }

/**
 * False stands for no error. Login and e-mail share one message, shown at the login field, and
 * spaces alone do not fill either. The password is counted untrimmed: five characters fail and six
 * pass.
 */
const errosDoAcesso = ({ login, email, senha }: typeof VAZIO) => ({
  login: !login.trim() && !email.trim() && 'Informe um LOGIN ou um E-MAIL.',
  senha: senha.length < MINIMO_DA_SENHA && 'Senha: mínimo de 6 caracteres.',
})

function NovoAcesso({ funcionarioId, nome }: { funcionarioId: string; nome: string }) {
  const [form, setForm] = useState(VAZIO)
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoAcesso(form))
  // Failures are worded by fraseDaConta, with the second argument as its fallback text.
  const { gravar, gravando: criando } = useGravacao({ frase: erro => fraseDaConta(erro, 'Erro ao criar o acesso.') })

  async function criar(evento: FormEvent) {
    // Stops the browser from submitting the form itself, which would reload the page.
    evento.preventDefault()
    // A true result means there are errors to show, so no account is requested.
    if (cobrarErros()) return
    const { login, email, senha } = form
    await gravar(async () => {
      await criarConta({ nome, usuario: login, email, senha, role: 'Colaborador', funcionarioId })
      // Runs after the account exists; if criarConta rejects, this line is skipped and what was
      // typed stays for another attempt.
      setForm(VAZIO)
      // Trimming first avoids an empty first piece: '  Ana Maria' gives 'Ana'.
      const [primeiroNome] = nome.trim().split(/\s+/)
      // When both were filled in, the message names the login.
      return `Acesso criado! ${primeiroNome} já entra no app com ${login || email.trim()} — e pode trocar a senha lá dentro.`
    })
  }

  // Builds the shared props of a text field. The optional escrever transforms the text before it
  // is stored: the login field turns 'Joao Silva' into 'joaosilva', while the others keep the text
  // as typed.
  const campo = (qual: keyof typeof VAZIO, escrever = (texto: string) => texto) => ({
    value: form[qual],
    autoComplete: 'off',
    onChange: ({ target }: { target: { value: string } }) => setForm({ ...form, [qual]: escrever(target.value) }),
  })

  return (
    <form onSubmit={criar} className="flex flex-col gap-3">
      <p className="max-w-prose text-sm text-slate-600">
        Crie aqui o login do app: rotas de visita, rondas, ponto e espelho já saem no NOME dele (o vínculo é feito
        sozinho). Preencha <strong>login</strong> ou <strong>e-mail</strong> — ou os dois.
      </p>
      <GradeDoFormulario>
        <CampoForm label="Login (sem e-mail)" error={erros.login}>
          <CampoTexto
            {...campo('login', texto => texto.toLowerCase().replace(/\s/g, ''))}
            placeholder="ex: joao.silva"
          />
        </CampoForm>
        <CampoForm label="E-mail (opcional)">
          <CampoTexto {...campo('email')} type="email" placeholder="joao@example.com" />
        </CampoForm>
        <CampoForm label="Senha inicial (mín. 6)" error={erros.senha}>
          <CampoTexto {...campo('senha')} placeholder="Ele troca no 1º acesso" />
        </CampoForm>
      </GradeDoFormulario>
      <div>
        <Botao
          type="submit"
          variante="secundario"
          disabled={criando}
          icone={criando && <LoaderCircle aria-hidden size={16} className="animate-spin" />}
        >
          {criando ? 'Criando…' : 'Criar acesso ao aplicativo'}
        </Botao>
      </div>
    </form>
  )
}

/** Sem o rosto, ela só descobre que não bate o ponto no primeiro dia, com o celular na mão. */
function RostoQueFalta({ pessoa: { id, nome, fotoUrl } }: { pessoa: Funcionario }) {
  const rostos = useColecaoConferida('rostos_cadastrados', onde('funcionarioId', '==', id))
  const [naCamera, setNaCamera] = useState(false)
  // The notice claims that the face is missing, so it waits for certainty: loading, an error or
  // denied access all show nothing. One active enrolment is enough to hide it, while inactive ones
  // alone do not count.
  if (rostos.carregando || rostos.erro || rostos.semAcesso || rostos.data.some(({ ativo }) => ativo)) return null
  // Finishing and cancelling both just unmount the modal; the notice itself disappears when the
  // query reports an active enrolment.
  const fechar = () => setNaCamera(false)
  return (
    <Aviso
      acoes={
        <Botao variante="escritorio" icone={<ScanFace aria-hidden size={16} />} onClick={() => setNaCamera(true)}>
          Biometria facial
        </Botao>
      }
    >
      Para bater ponto falta o rosto dela.
      {naCamera && (
        <Suspense>
          <FaceCaptureModal
            colecao="biometria"
            pessoaId={id}
            nome={nome}
            foto={fotoUrl}
            aoConcluir={fechar}
            aoFechar={fechar}
          />
        </Suspense>
      )}
    </Aviso>
  )
}

function Conteudo({ ficha: { id, guardada, pode } }: PropsDaAba) {
  const { ator, orgId } = useAuth()
  const podeCriar = administraAcessos(ator)
  // Hooks must run on each render, so this one comes before the early returns. Without an id or
  // the right to manage access it receives semColecao in place of the collection, and the empty
  // string merely fills the filter.
  const {
    data: acessos,
    carregando,
    erro,
  } = useCollection<Acesso>(id && podeCriar ? 'usuarios' : semColecao, onde('funcionarioId', '==', id ?? ''))
  if (!id || !guardada) return <p>Salve o colaborador primeiro — depois volte aqui para criar o acesso.</p>
  // Must precede the tests on the query result: no collection was requested for this actor, so an
  // empty list would say nothing about existing logins.
  if (!podeCriar)
    return (
      <p>
        O acesso ao aplicativo é criado e conferido pelo administrador (<LinkDosUsuarios />
        ).
      </p>
    )
  // Sem saber se já há um login, não se oferece criar outro.
  if (erro) return <ErroComTentar mensagem={mensagemDeErro(erro, 'ler os acessos')} />
  // An empty list while loading is not yet an answer, and going on would flash the creation form.
  if (carregando) return null
  // Applies just when no login exists. Someone who has left but still has one falls through to the
  // list below, where it stays visible.
  if (!acessos.length && !estaAtivaEm(guardada)) return <p>Quem já não trabalha na empresa não entra no aplicativo.</p>
  if (!acessos.length) return <NovoAcesso funcionarioId={id} nome={guardada.nome} />
  const endereco = enderecoPublicoDoSistema() + caminhoDoAppDeCampo(orgId)
  // The face reminder is reached only when a login exists, and it further requires photo
  // permission and an active person.
  return (
    <>
      {acessos.map(acesso => (
        <AcessoAtivo key={acesso.id} acesso={acesso} />
      ))}
      <p>
        A entrada pede também o código da empresa: <strong className="text-slate-900 select-all">{orgId}</strong>
      </p>
      <div className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <p className="min-w-0 break-words">
          No celular, abre-se <strong className="text-slate-900 select-all">{endereco}</strong>
        </p>
        <BotaoCopiar texto={endereco} />
      </div>
      {pode.foto && estaAtivaEm(guardada) && <RostoQueFalta pessoa={guardada} />}
    </>
  )
}

/** Com que login a pessoa entra no aplicativo de campo. */
export const AcessoAoApp = ({ ficha }: PropsDaAba) => (
  <SecaoDaPagina>
    <h3 className="mb-3 text-sm font-semibold text-slate-900">Acesso ao aplicativo</h3>
    <div className="flex flex-col gap-2 text-sm text-slate-600" data-sem-aviso>
      <Conteudo ficha={ficha} />
    </div>
  </SecaoDaPagina>
)
