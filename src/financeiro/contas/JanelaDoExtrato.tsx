/*
 * Lets the user pick a period and take the account's statement as a spreadsheet or on paper. Both
 * actions validate the same period and read the same data; the download answers with a message
 * carrying the file name, while printing hands the sheet to the print hook and answers nothing.
 */
import { useState } from 'react'
import { papelNaPropriaTela } from '@/data/papel/abrir'
import { useImprimir } from '@/data/papel/useImprimir'
import { GrupoForm } from '@/data/ui/formulario/CampoForm'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { PeriodoRapido } from '@/data/ui/listas/PeriodoRapido'
import { diasPadraoDoPeriodo, periodoDosUltimosDias, periodoValido } from '@/data/ui/listas/periodo'
import { useMarcaDoFinanceiro } from '@/shell/identidade/useMarcaDoFinanceiro'
import { useParametrosDoCaixa } from '../caixa/useCaixa'
import { papelExtratoDaConta } from '../papeis/papelExtratoDaConta'
import { baixarExtrato, lerExtratoDoSistema } from './baixarExtrato'
import type { ContaFinanceira } from './tipos'

export function JanelaDoExtrato({ conta, aoFechar }: { conta: ContaFinanceira; aoFechar: () => void }) {
  const [periodo, setPeriodo] = useState(() => periodoDosUltimosDias(diasPadraoDoPeriodo))
  const params = useParametrosDoCaixa()
  const mostrar = useImprimir()
  // Hooks can't be called conditionally, so an account without a company still makes this call,
  // with an empty id.
  const marca = useMarcaDoFinanceiro(conta.empresaId ?? '')

  // A valid period yields false, which counts as no error.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    periodo: !periodoValido(periodo) && 'Escolha o período.',
  }))

  async function baixar() {
    if (cobrarErros()) return
    return `Extrato de ${conta.apelido} baixado — ${await baixarExtrato(conta, periodo, params)}`
  }

  async function imprimir(): Promise<undefined> {
    if (cobrarErros()) return
    // The window is opened before the first await, while the browser still ties it to the user's
    // click; opened after the reading, it could be blocked as a popup. When the paper shows on the
    // current screen, no window is needed and null is passed.
    const janela = papelNaPropriaTela() ? null : window.open('', '_blank')
    try {
      mostrar(
        papelExtratoDaConta({ ...(await lerExtratoDoSistema(conta, periodo, params)), marca }),
        'o extrato',
        janela,
      )
    } catch (erro) {
      // Closes the blank window left waiting for a sheet that won't come, then rethrows so that
      // the failure still reaches the dialog.
      janela?.close()
      throw erro
    }
  }

  return (
    <JanelaDeAcao
      size="lg"
      title={`Extrato de ${conta.apelido}`}
      subtitulo="O que o sistema registrou nesta conta, em planilha ou no papel."
      aoFechar={aoFechar}
      outro={{ rotulo: 'Imprimir', oQueSeFazia: 'o extrato', fazer: imprimir }}
      principal={{ rotulo: 'Baixar', oQueSeFazia: 'o extrato', fazer: baixar }}
    >
      <GrupoForm label="Período" error={erros.periodo}>
        <PeriodoRapido valor={periodo} aoMudar={setPeriodo} />
      </GrupoForm>
    </JanelaDeAcao>
  )
}
