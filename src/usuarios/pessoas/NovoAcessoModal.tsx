/*
 * Creates an account from a form in a window and hands the recipient and the provisional password
 * to the parent for the invitation. On each render the person about to be created is put together
 * with the limits of whoever is creating, and `recusaPorAlcance` judges whether that reaches too
 * far; the answer shows in the group field and also blocks the submission. `criar` then checks the
 * errors, creates the account and only after that calls `aoCriar`.
 */
import { type FormEvent, useId } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { useToast } from '@/data/ui/avisos/toasts'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { SEM_CADASTRO } from '@/data/ui/formulario/semCadastro'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { BotaoCancelar } from '@/data/ui/janelas/BotaoCancelar'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorPessoa } from '@/data/ui/pessoas/SeletorPessoa'
import { useAuth } from '@/sessao/contexto'
import { limitesDeQuemCria, recusaPorAlcance } from '@/sessao/permissoes/alcance'
import { podeAbrir } from '@/sessao/permissoes/decidir'
import { ficariaSemCliente, SEM_CLIENTE } from '@/sessao/permissoes/perfil'
import type { Grupo } from '@/sessao/tipos'
import { normalizarLogin } from '@/shell/entrada/enderecoInterno'
import type { DestinatarioDoConvite } from '../convite/JanelaDeConvite'
import { CampoDoGrupo } from '../grupos/CampoDoGrupo'
import { escolherGrupo } from '../grupos/membros'
import { CampoDoPapel } from './CampoDoPapel'
import { criarConta, fraseDaConta, fraseDoLink, type NovoAcesso } from './contas'
import { useVinculos } from './vinculos'

/**
 * Every field is required, so the inputs have a value from the start and the checks can trim
 * without testing for `undefined`.
 */
type Formulario = Required<NovoAcesso>

/**
 * Besides starting the draft, this is the blank state `escolherGrupo` receives when a group is
 * picked, so a new default here also affects that choice.
 */
const VAZIO: Formulario = {
  nome: '',
  usuario: '',
  email: '',
  senha: '',
  role: 'Colaborador',
  grupoId: '',
  funcionarioId: '',
  postoId: '',
  clienteId: '',
}

interface Props {
  grupos: readonly Grupo[]
  aoFechar: () => void
  aoCriar: (destinatario: DestinatarioDoConvite, senha: string) => void
}

const SEM_NOME_OU_ENTRADA = 'Informe o nome e ao menos um: login (usuário) ou e-mail.'

/**
 * One way in is enough: an empty username with an e-mail filled in passes, and with both missing
 * the message appears under the username. The password is counted untrimmed, so five characters
 * are refused and six pass. The `null` stands for the saved state, which a new person doesn't
 * have.
 */
const errosDoAcesso = ({ nome, usuario, email, senha, role, clienteId }: Formulario) => ({
  nome: !nome.trim() && SEM_NOME_OU_ENTRADA,
  usuario: !normalizarLogin(usuario) && !email.trim() && SEM_NOME_OU_ENTRADA,
  senha: senha.length < 6 && 'A senha provisória precisa de 6+ caracteres.',
  clienteId: ficariaSemCliente(null, { role, clienteId }) && SEM_CLIENTE,
})

export function NovoAcessoModal({ grupos, aoFechar, aoCriar }: Props) {
  // Ties the submit button to the form: the button sits in the window's footer, outside the form
  // element, and without this id it would submit nothing.
  const id = useId()
  const notify = useToast()
  const { pessoas, funcionarios, postos, clientes } = useVinculos()
  const { form: dados, mudar: setDados, alterado } = useRascunho(() => VAZIO)
  const { gravar, gravando: criando } = useGravacao({ frase: erro => fraseDaConta(erro, 'Erro ao criar usuário.') })
  const { ator } = useAuth()
  // Without a known actor there are no limits to copy.
  const meusLimites = ator ? limitesDeQuemCria(ator, dados) : {}
  // A trial profile used only for the reach check; `criarConta` receives `dados`. The limits are
  // spread after the form data so that they win over a field of the same name, and the uid is
  // empty because the account doesn't exist yet.
  const nova = { ...dados, ...meusLimites, uid: '', ativo: true, permissoesModelo: 'soma' } as const
  const grupoDemais = recusaPorAlcance(ator, [nova], grupos)
  // Adds the reach refusal to the form's own errors so that it stops the submission. The group
  // field receives `grupoDemais` directly as well.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({ ...errosDoAcesso(dados), grupoId: grupoDemais }))
  // Merges into the latest draft rather than the one from this render, so two changes made in a
  // row don't undo each other.
  const mudar = (mudanca: Partial<Formulario>) => setDados(atual => ({ ...atual, ...mudanca }))
  // Builds the props common to the text inputs; the computed key sends each change to its own
  // field.
  const texto = (campo: 'nome' | 'usuario' | 'email' | 'senha') => ({
    value: dados[campo],
    autoComplete: 'off',
    onChange: (evento: { target: { value: string } }) => mudar({ [campo]: evento.target.value }),
  })

  async function criar(evento: FormEvent) {
    // Keeps the browser from submitting the form itself and reloading the page, which would lose
    // the draft.
    evento.preventDefault()
    if (cobrarErros()) return
    await gravar(async () => {
      const { uid, link } = await criarConta(dados)
      const grupo = grupos.find(g => g.id === dados.grupoId)
      // Reached only when the account was created. Name, username and e-mail are cleaned here
      // because the draft holds them as typed. The phone is `undefined` when no employee is
      // linked, and without a group `podeAbrir` gets no group permissions to weigh beside the
      // role.
      aoCriar(
        {
          uid,
          nome: dados.nome.trim(),
          usuario: normalizarLogin(dados.usuario),
          email: dados.email.trim(),
          porProvar: link !== null,
          telefone: funcionarios.find(f => f.id === dados.funcionarioId)?.tel,
          ehCampo: podeAbrir(dados.role, 'campo', grupo?.permissoes),
        },
        dados.senha,
      )
      // A returned link means the e-mail still has to be proven. Even when `link.falha` is set the
      // account exists, so the sentence says it was created and only the tone turns to error.
      if (!link) return 'Usuário criado! Convite de acesso pronto para enviar.'
      notify(`O acesso foi criado. ${fraseDoLink(link)}`, link.falha ? 'error' : 'success')
      return ''
    })
  }

  // Choosing an employee fills in the name only while it is blank: a typed `Ana` stays, an empty
  // field takes the name from the record. The role decides whether a client or a post is asked
  // for, and `noValidate` leaves the messages to `cobrarErros` instead of the browser.
  return (
    <Janela
      open
      size="lg"
      title="Nova pessoa com acesso"
      alterada={alterado}
      salvando={criando}
      aoFechar={aoFechar}
      footer={
        <>
          <BotaoCancelar disabled={criando} />
          <Botao type="submit" form={id} disabled={criando}>
            {criando ? 'Criando…' : 'Criar acesso'}
          </Botao>
        </>
      }
    >
      <form id={id} onSubmit={criar} noValidate>
        <GradeDoFormulario>
          <CampoForm label="Colaborador do quadro" className={CAMPO_INTEIRO} hint="Liga o acesso à ficha da pessoa.">
            <SeletorPessoa
              opcoes={pessoas}
              valor={dados.funcionarioId}
              permiteVazio
              rotulo="Colaborador do quadro"
              aoMudar={funcionarioId =>
                mudar({
                  funcionarioId,
                  ...(!dados.nome.trim() && { nome: pessoas.find(p => p.id === funcionarioId)?.nome ?? '' }),
                })
              }
            />
          </CampoForm>
          <CampoForm label="Nome" required error={erros.nome} className={CAMPO_INTEIRO}>
            <CampoTexto {...texto('nome')} autoFocus />
          </CampoForm>
          <CampoForm label="Usuário" error={erros.usuario} hint="Para quem não tem e-mail. Ex.: joao.silva">
            <CampoTexto {...texto('usuario')} autoCapitalize="none" spellCheck={false} />
          </CampoForm>
          <CampoForm label="E-mail" hint="Com os dois, a pessoa entra por qualquer um.">
            <CampoTexto {...texto('email')} type="email" />
          </CampoForm>
          <CampoForm label="Senha provisória" required error={erros.senha} hint="6 caracteres ou mais. Vai no convite.">
            <CampoTexto {...texto('senha')} spellCheck={false} />
          </CampoForm>
          <CampoDoPapel required valor={dados.role} aoMudar={role => mudar({ role })} />
          <CampoDoGrupo
            label="Grupo de permissões"
            grupos={grupos}
            valor={dados.grupoId}
            error={grupoDemais}
            hint={meusLimites.permissoes && 'A pessoa começa com os mesmos limites que você tem.'}
            aoMudar={grupoId => {
              // Looks up the role of a group by id, `undefined` if the list doesn't have it. The
              // result of `escolherGrupo` is merged as a partial draft, so picking a group can
              // change more than `grupoId`.
              const nivelDe = (id: string) => grupos.find(g => g.id === id)?.role
              mudar(escolherGrupo(VAZIO, dados, grupoId, nivelDe) as Partial<Formulario>)
            }}
          />
          {dados.role === 'Cliente' ? (
            <CampoForm label="Cliente" required error={erros.clienteId} hint="De quem ela vê os postos e as faturas.">
              <Selecao
                value={dados.clienteId}
                aoEscolher={clienteId => mudar({ clienteId })}
                vazio="Escolha o cliente"
                opcoes={clientes}
                semOpcoes={SEM_CADASTRO.cliente}
              />
            </CampoForm>
          ) : (
            <CampoForm label="Posto" hint="Só para o celular que fica no posto.">
              <Selecao
                value={dados.postoId}
                aoEscolher={postoId => mudar({ postoId })}
                vazio="Nenhum"
                opcoes={postosAtivos(postos)}
              />
            </CampoForm>
          )}
        </GradeDoFormulario>
      </form>
    </Janela>
  )
}
