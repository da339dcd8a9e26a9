/*
 * Edits the company's text for one job in a window, and can also drop that text to return to the
 * standard one. The fields start from a form made by abrirCargo, and both actions go through the
 * same gravar, which handles the busy state, the notice and the closing. The caller mounts it with
 * the job's id as key, so opening another job starts from a new form.
 */
import { useState } from 'react'
import type { Notificar } from '@/data/ui/avisos/toasts'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto } from '@/data/ui/formulario/CampoTexto'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { Janela } from '@/data/ui/janelas/Janela'
import { Botao } from '@/data/ui/pagina/Botao'
import { type CargoDaBase, LIMITES_DO_CARGO } from './baseDeCargos'
import {
  abrirCargo,
  type FormularioDoCargo,
  registroDoCargo,
  salvarConhecimento,
  voltarAoPadrao,
} from './salvarConhecimento'

interface Props {
  cargo: CargoDaBase
  uid: string
  aoFechar: () => void
  notify: Notificar
}

/**
 * Prefers the message of a real Error. An Error with an empty message, or a thrown value of
 * another type, falls through to String: throwing 'x' gives "x".
 */
const motivo = (erro: unknown) => (erro instanceof Error && erro.message) || String(erro)

export function JanelaDoCargo({ cargo, uid, aoFechar, notify }: Props) {
  // The form as it was on opening, frozen for the window's life: there is no setter, and the
  // initializer runs only on mount. Later changes to cargo therefore do not overwrite what is
  // being typed.
  const [aoAbrir] = useState(() => abrirCargo(cargo))
  const [form, setForm] = useState(aoAbrir)
  const [gravando, setGravando] = useState(false)
  // Gives a text box its value and change handler by field name, ready to be spread into the
  // element. The update copies the current form, so the opening snapshot, which starts as the same
  // object, stays untouched.
  const campo = (nome: keyof FormularioDoCargo) => ({
    value: form[nome],
    aoMudar: (texto: string) => setForm(atual => ({ ...atual, [nome]: texto })),
  })

  // On success it notifies and closes, and the busy state is left on because closing unmounts the
  // window. On failure the window stays open with the typed text, and busy must be cleared or the
  // user could not try again.
  async function gravar(fazer: () => Promise<void>, feito: string, falhou: string) {
    setGravando(true)
    try {
      await fazer()
      notify(feito)
      aoFechar()
    } catch (erro) {
      notify(`${falhou}: ${motivo(erro)}`, 'error')
      setGravando(false)
    }
  }
  // Hands over both the record as opened and the record as edited, in that order; swapping them
  // would present the old text as the new one.
  const salvar = () =>
    gravar(
      () => salvarConhecimento(cargo.id, registroDoCargo(aoAbrir, ''), registroDoCargo(form, uid)),
      'Cargo salvo — vale a partir da próxima rodada.',
      'Não deu para salvar',
    )

  // The questions box has no maxLength because its limits apply per line: when the text is read
  // back, aplicarConhecimento cuts each question at 200 characters and keeps the first 8.
  return (
    <Janela
      open
      size="lg"
      title={cargo.titulo}
      aoFechar={aoFechar}
      footer={
        cargo.editado && (
          <Botao
            variante="fantasma"
            className="mr-auto"
            disabled={gravando}
            onClick={() => gravar(() => voltarAoPadrao(cargo.id), 'Voltou ao texto padrão da Tarvo.', 'Não deu')}
          >
            Voltar ao padrão
          </Botao>
        )
      }
      principal={{ rotulo: 'Salvar', gravando, aoClicar: salvar }}
    >
      <div className="flex flex-col gap-4">
        <NotaDoFormulario tom="atencao">
          Este texto vai para a IA (Anthropic) junto com o relatório. Não escreva nome de pessoa, CPF, salário nem dado
          de saúde aqui.
        </NotaDoFormulario>
        <CampoForm label="Missão">
          <CaixaDeTexto rows={2} maxLength={LIMITES_DO_CARGO.missao} {...campo('missao')} />
        </CampoForm>
        <CampoForm label="O que acompanha (uma pergunta por linha)">
          <CaixaDeTexto rows={4} {...campo('acompanha')} />
        </CampoForm>
        <div className="grid gap-4 sm:grid-cols-3">
          <CampoForm label="Rotina diária">
            <CaixaDeTexto rows={3} maxLength={LIMITES_DO_CARGO.rotina} {...campo('diaria')} />
          </CampoForm>
          <CampoForm label="Semanal">
            <CaixaDeTexto rows={3} maxLength={LIMITES_DO_CARGO.rotina} {...campo('semanal')} />
          </CampoForm>
          <CampoForm label="Mensal">
            <CaixaDeTexto rows={3} maxLength={LIMITES_DO_CARGO.rotina} {...campo('mensal')} />
          </CampoForm>
        </div>
        <CampoForm label="O que é mais grave neste setor">
          <CaixaDeTexto rows={2} maxLength={LIMITES_DO_CARGO.grave} {...campo('grave')} />
        </CampoForm>
        <NotaDoFormulario>
          Escreva sem número de lei e sem prazo em dias: o prazo legal é a régua do sistema. Fonte do texto padrão:{' '}
          {cargo.fonte}
        </NotaDoFormulario>
      </div>
    </Janela>
  )
}
