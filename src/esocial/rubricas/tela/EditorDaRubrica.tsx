/*
 * Creates or edits one rubrica in a window and sends it to the server. The form is a draft that
 * starts from the row as it was on opening; saving checks it field by field, validates it as a
 * whole and then calls salvarRubrica. That function is exported because accepting a suggestion in
 * the list saves through it too. It returns the sentence that tells the user what happened.
 */
import { useState } from 'react'
import { mensagemDoErroDoEsocial, pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Empresa } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { type CamposDaRubrica, errosDaRubrica, validarRubrica } from '@/convencoes/rubricas/tabela/validarRubrica'
import { hoje } from '@/data/calendario/fuso'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { Janela } from '@/data/ui/janelas/Janela'
import { inicioDasRubricas } from '../linhasDoPadrao'
import { CamposDoS1010 } from './CamposDoS1010'

/** Sem `linha`, cria. A ligação com a verba fica como está. */
export async function salvarRubrica(
  empresaId: string,
  linha: RubricaDaEmpresa | undefined,
  { verba: _, ...dados }: CamposDaRubrica,
  iniValid: string,
) {
  // `verba` was taken out of the new data in the parameters. For an existing row, `aoAbrir`
  // carries the values and start month held in `linha`, next to the new ones, so the request says
  // both what the user started from and what they want. The end month isn't editable here and goes
  // back as it was, or null for a new rubrica.
  const { verbaTiradaDe, evento, eventoId } = await pedirAoEsocial<
    typeof import('@/convencoes/rubricas/servidor/salvarLinhaDeTabela.acao')
  >({
    acao: 'salvarLinhaDeTabela',
    empresaId,
    nova: !linha,
    ...(linha && { aoAbrir: { ...linha.dados, iniValid: linha.iniValid } }),
    linha: { tipo: 'rubrica', codigo: dados.codRubr ?? '', iniValid, fimValid: linha?.fimValid ?? null, dados },
  })
  // Entries that don't apply are falsy and get filtered out. A refused event shows its reason and
  // takes precedence over the draft notice; with no event and no verba moved, a new rubrica yields
  // just "Rubrica criada — a conferir pelo contador."
  const frases = [
    `Rubrica ${linha ? 'salva' : 'criada'} — a conferir pelo contador.`,
    verbaTiradaDe && `A verba saiu da rubrica ${verbaTiradaDe}.`,
    evento?.ok === false ? evento.motivo : eventoId && 'O S-1010 ficou em rascunho na aba Pede ação.',
  ]
  return frases.filter(Boolean).join(' ')
}

interface Props {
  empresa: Empresa
  linha?: RubricaDaEmpresa
  podeEditar: boolean
  aoFechar: () => void
}

export function EditorDaRubrica({ empresa, linha: guardada, podeEditar, aoFechar }: Props) {
  // Keeps the row from the first render and ignores later props. If the table is refreshed while
  // the window is open, the draft and the `aoAbrir` sent on saving still refer to the same
  // starting point. Opening another rubrica needs a new mount, which the list ensures with `key`.
  const [linha] = useState(guardada)
  // An existing row keeps its own start month. A new one gets it from inicioDasRubricas, which is
  // given the current month, as in '2030-05-17' cut to '2030-05'.
  const { form, mudar } = useRascunho<CamposDaRubrica & { iniValid: string }>(() => ({
    ...linha?.dados,
    iniValid: linha?.iniValid ?? inicioDasRubricas(empresa, hoje().slice(0, 7)),
  }))
  const [erro, setErro] = useState('')
  const { gravar, gravando: salvando } = useGravacao({ frase: mensagemDoErroDoEsocial, mostrarErro: setErro })
  // The start month lives in the same draft but isn't part of the rubrica's data, so it is split
  // off before validating and saving.
  const { iniValid, ...dados } = form
  // A row that was already without natureza may be saved that way, so its name or notes can be
  // fixed first. A new rubrica, or one that had a natureza, doesn't get this allowance.
  const opcoes = { iniValid, aceitarSemNatureza: linha && !linha.dados.natRubr }
  const { erros, cobrarErros } = useErrosDoFormulario(() => errosDaRubrica(dados, opcoes))
  // The code is locked once the rubrica exists; it can be typed only when creating. `mudar` takes
  // the full form here, hence the spread in each change.
  const texto = (campo: 'codRubr' | 'dscRubr' | 'iniValid' | 'observacao', maxLength: number) => (
    <CampoTexto
      maxLength={maxLength}
      value={form[campo] ?? ''}
      disabled={campo === 'codRubr' && !!linha}
      aoMudar={texto => mudar({ ...form, [campo]: texto })}
    />
  )

  // The order matters: field errors stop the save first, then the reasons from validarRubrica
  // appear together in the alert, and only then is the server called. The window closes when
  // `gravar` reports success, so a failure leaves the draft on screen.
  async function salvar() {
    if (cobrarErros()) return
    const validada = validarRubrica(dados, opcoes)
    if (!validada.ok) return setErro(validada.motivos.join(' '))
    if (await gravar(() => salvarRubrica(empresa.id, linha, dados, iniValid))) aoFechar()
  }

  return (
    <Janela
      open
      size="lg"
      title={linha ? `Rubrica ${linha.codigo}` : 'Nova rubrica'}
      aoFechar={aoFechar}
      principal={podeEditar && { rotulo: 'Salvar', gravando: salvando, aoClicar: salvar }}
    >
      <fieldset disabled={!podeEditar} className="min-w-0">
        <GradeDoFormulario>
          <CampoForm label="Código" required error={erros.codRubr}>
            {texto('codRubr', 30)}
          </CampoForm>
          <CampoForm label="Nome" required error={erros.dscRubr}>
            {texto('dscRubr', 100)}
          </CampoForm>
          <CamposDoS1010 dados={form} erros={erros} mudar={mudanca => mudar({ ...form, ...mudanca })} />
          <CampoForm label="Vale a partir de" hint="AAAA-MM" required error={erros.iniValid}>
            {texto('iniValid', 7)}
          </CampoForm>
          <CampoForm label="Observação" error={erros.observacao}>
            {texto('observacao', 255)}
          </CampoForm>
        </GradeDoFormulario>
      </fieldset>
      {erro && (
        <Aviso gravidade="impede" papel="alert" className="mt-4">
          {erro}
        </Aviso>
      )}
    </Janela>
  )
}
