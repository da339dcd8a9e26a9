/*
 * Raises the value of several contas fixas in one go, by a percentage or by a fixed amount. The
 * two inputs are joined into one reajuste on each render; once validarReajuste accepts it,
 * previaDoReajuste turns it and the contas into a list of new field values. That same list feeds
 * the screen and the saving, so what is shown is what gets written. When a run ends or breaks off,
 * deixarMarcadas tells the caller which ids are still to be done.
 */
import { useState } from 'react'
import { hoje } from '@/data/calendario/fuso'
import { updateItem } from '@/data/gravacao/itens'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { previaDoReajuste, validarReajuste } from './reajuste'
import type { ContaFixa } from './tipos'

interface Props {
  contas: readonly ContaFixa[]
  /** Recebe as que ainda faltam: repetir depois de uma falha não reajusta duas vezes a que já foi. */
  deixarMarcadas: (ids: string[]) => void
  aoFechar: () => void
}

export function JanelaDoReajuste({ contas, deixarMarcadas, aoFechar }: Props) {
  const [percentual, setPercentual] = useState('')
  const [fixo, setFixo] = useState(0)
  // Blank text and a zero amount both become null, meaning "not given". A decimal comma is
  // accepted: "7,5" is read as 7.5.
  const reajuste = { pct: percentual.trim() ? Number(percentual.replace(',', '.')) : null, deltaCentavos: fixo || null }
  const erro = validarReajuste(reajuste)
  const previa = erro ? [] : previaDoReajuste(contas, reajuste, hoje())
  // A valid reajuste that changes no conta counts as an error too, so reajustar stops before the
  // loop and never reports a run of zero contas.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    percentual: erro || (!previa.length && 'Nenhum valor muda com esse reajuste.'),
  }))

  async function reajustar() {
    if (cobrarErros()) return
    // One write at a time, in list order: that is why the index feitas equals the number already
    // saved when a write fails.
    for (const [feitas, { conta, campos }] of previa.entries()) {
      await updateItem('contas_fixas', conta.id, campos).catch(falha => {
        // The failed conta stays in the slice. If the third of 5 fails, feitas is 2, the message
        // says "2 de 5" and the last three ids remain marked. The throw then ends the loop.
        deixarMarcadas(previa.slice(feitas).map(uma => uma.conta.id))
        throw new Error(
          `${feitas} de ${previa.length} gravadas; parou em "${conta.descricao}": ${motivoDoErro(falha)}. As demais seguem marcadas.`,
        )
      })
    }
    deixarMarcadas([])
    const total = previa.reduce((soma, { campos }) => soma + campos.reajusteDeltaCentavos, 0)
    return `${previa.length} conta(s) reajustadas — ${formatarCentavos(total)} a mais por ciclo.`
  }

  return (
    <JanelaDeAcao
      title={`Reajustar ${contas.length} conta(s)`}
      subtitulo="Vale para os meses que ainda não foram lançados."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Reajustar', oQueSeFazia: 'reajustar', fazer: reajustar }}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Percentual (%)" error={erros.percentual}>
          <CampoTexto inputMode="decimal" value={percentual} aoMudar={setPercentual} />
        </CampoForm>
        <CampoForm label="Ou um valor fixo a mais">
          <CampoDinheiro valueCents={fixo} aoMudar={setFixo} />
        </CampoForm>
      </GradeDoFormulario>
      <ul className="flex flex-col gap-1">
        {previa.map(({ conta, campos }) => (
          <li key={conta.id} className="flex flex-wrap justify-between gap-x-3">
            {conta.descricao}
            <span className="tabular-nums">
              {formatarCentavos(conta.valorCentavos)} → <b>{formatarCentavos(campos.valorCentavos)}</b>
            </span>
          </li>
        ))}
      </ul>
    </JanelaDeAcao>
  )
}
