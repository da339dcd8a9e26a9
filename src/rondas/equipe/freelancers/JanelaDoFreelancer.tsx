/*
 * Registers a new freelancer, edits an existing one or brings a former employee back, all with the
 * same form. Whether `pessoa` is null decides between editing and registering. When registering, a
 * valid CPF is looked up among all the records: a match that may be readmitted leads to a question
 * and then to `trazerDeVolta`, and everything else goes to `salvarFreelancer`. For an edit, the
 * form as it was opened is sent along with the current one.
 */
import { dataDaSaida, estaAtiva } from '@/cadastro/situacaoDaPessoa'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import { diaBr } from '@/data/calendario/textos'
import { formatarCpf } from '@/data/texto/documento'
import { mascaraDeTelefone } from '@/data/texto/telefone'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { pedirConfirmacao } from '@/data/ui/janelas/perguntas'
import {
  errosDoFreelancer,
  formularioDoFreelancer,
  quemJaTrabalhouAqui,
  salvarFreelancer,
  trazerDeVolta,
} from './freelancer'

interface Props {
  /** Nula num cadastro novo. */
  pessoa: Funcionario | null
  /**
   * The people shown on the page, used for the repeated CPF error. A former employee who is no
   * longer active isn't among them, so that CPF passes validation and reaches the question about
   * coming back.
   */
  listados: readonly Funcionario[]
  /** Também as de quem saiu. */
  fichas: readonly Funcionario[]
  /**
   * The first one is preselected for a new person.
   */
  empresas: readonly Empresa[]
  aoFechar: () => void
}

const perguntarSeVolta = (ficha: Funcionario) =>
  pedirConfirmacao({
    titulo: 'Trazer a ficha de volta?',
    mensagem: `${ficha.nome} já trabalhou aqui, até ${diaBr(dataDaSaida(ficha))}. Trazer essa ficha de volta, como freelancer?`,
    confirmar: 'Trazer de volta',
  })

export function JanelaDoFreelancer({ pessoa, listados, fichas, empresas, aoFechar }: Props) {
  // A new registration starts with only the company filled in; the missing fields become blank
  // text. If the companies haven't arrived yet, the company is blank too, and `salvar` fills it in
  // later.
  const { form, mudar, salvo, alterado } = useRascunho(() =>
    formularioDoFreelancer(pessoa ?? { empresaId: empresas[0]?.id }),
  )
  // Without leaving the person out, saving an edit would report their own CPF as repeated.
  const outros = listados.filter(({ id }) => id !== pessoa?.id)
  // The name needs at least 5 characters and a space after trimming: "Ana" is refused, "Ana Lima"
  // passes. The CPF must have 11 digits once the punctuation is removed.
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDoFreelancer(form, outros))
  const { gravar, gravando } = useGravacao()
  const campo = (mudanca: Partial<typeof form>) => mudar(antes => ({ ...antes, ...mudanca }))

  async function salvar() {
    if (cobrarErros()) return
    // A janela pode ter aberto antes de as empresas chegarem; quem já está cadastrado sem empresa fica sem ela.
    const comEmpresa = pessoa ? form : { ...form, empresaId: form.empresaId || empresas[0]?.id || '' }
    // Has to come after the validation: the search compares digits only, so a blank CPF would
    // match any record that has none. Editing skips it, since the person is already known.
    const jaTrabalhou = pessoa ? undefined : quemJaTrabalhouAqui(fichas, form.cpf)
    // Declining ends the save with the window open and the draft untouched.
    if (jaTrabalhou && !(await perguntarSeVolta(jaTrabalhou))) return
    // A empresa que ninguém escolheu é só a primeira da lista: quem volta fica na sua.
    const escolhida = form.empresaId === salvo.empresaId ? '' : form.empresaId
    // Coming back sends only company, phone and notes, so the name and birth date typed here don't
    // reach the old record. If company A was preselected and nobody changed it, a blank goes out;
    // if the user picked B, B goes out.
    const salvarAgora = () =>
      jaTrabalhou
        ? trazerDeVolta(jaTrabalhou, { ...form, empresaId: escolhida })
        : salvarFreelancer(pessoa, salvo, comEmpresa)
    if (await gravar(salvarAgora, 'salvar o freelancer')) aoFechar()
  }
  return (
    <Janela
      open
      title={pessoa?.nome ?? 'Novo freelancer'}
      alterada={alterado}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        {pessoa && !estaAtiva(pessoa) && (
          <Aviso gravidade="info">
            Esta pessoa tinha saído. Ao salvar, ela volta à lista dos que se podem escalar.
          </Aviso>
        )}
        <GradeDoFormulario>
          <CampoForm label="Nome" required error={erros.nome} className={CAMPO_INTEIRO}>
            <CampoTexto maxLength={120} value={form.nome} aoMudar={nome => campo({ nome })} />
          </CampoForm>
          <CampoForm label="CPF" required error={erros.cpf}>
            <CampoTexto inputMode="numeric" value={form.cpf} aoMudar={cpf => campo({ cpf: formatarCpf(cpf) })} />
          </CampoForm>
          <CampoForm label="Nascimento">
            <CampoData nascimento value={form.dataNasc} aoMudar={dataNasc => campo({ dataNasc })} />
          </CampoForm>
          <CampoForm label="Telefone">
            <CampoTexto type="tel" value={form.tel} aoMudar={tel => campo({ tel: mascaraDeTelefone(tel) })} />
          </CampoForm>
          <CampoForm label="Empresa">
            <Selecao
              value={form.empresaId}
              opcoes={empresas.map(({ id, nome, apelido }) => ({ id, nome: apelido || nome }))}
              ordenar
              aoEscolher={empresaId => campo({ empresaId })}
            />
          </CampoForm>
          <CampoForm label="Observações" className={CAMPO_INTEIRO}>
            <CaixaDeTexto maxLength={500} value={form.observacoes} aoMudar={observacoes => campo({ observacoes })} />
          </CampoForm>
        </GradeDoFormulario>
      </div>
    </Janela>
  )
}
