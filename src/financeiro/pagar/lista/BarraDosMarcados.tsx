/*
 * Shows the bar of bulk actions for the expenses marked in the list: remittance, postponing
 * payment and changing category. Each of the last two has its own field state and its own error
 * check, so an empty category does not block postponing. Both run through the same helper, which
 * checks the field, saves, and clears the marks on success. The total and the postponement count
 * just the marked expenses that can still be paid, while categorising applies to all of them.
 */
import { useState } from 'react'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import type { Despesa } from '@/data/lancamentos/despesa'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { Botao } from '@/data/ui/pagina/Botao'
import { SeletorDeCategoria } from '../../plano/seletores'
import { AcoesDaRemessa } from '../../remessa/AcoesDaRemessa'
import { saldoAPagar } from '../../saldoDaDespesa'
import { mudarEmLote } from '../mudarEmLote'
import { aindaSePaga } from '../recusaDaBaixa'
import { categorizar } from './categorizar'

export function BarraDosMarcados({ marcadas, limpar }: { marcadas: Despesa[]; limpar: () => void }) {
  const { gravar, gravando } = useGravacao()
  const [previstoPara, setPrevistoPara] = useState('')
  const [categoriaId, setCategoriaId] = useState('')
  // Computed on each render from the current marks, so a marked expense that can no longer be paid
  // leaves the total and the postponement but stays in the marked count.
  const aPagar = marcadas.filter(aindaSePaga)

  const data = useErrosDoFormulario(() => ({ previstoPara: !ehDiaIso(previstoPara) && 'Escolha a data.' }))
  const categoria = useErrosDoFormulario(() => ({ categoriaId: !categoriaId && 'Escolha a categoria.' }))

  async function agir(campo: { cobrarErros: () => boolean }, gesto: () => Promise<string>) {
    // The order matters: cobrarErros returns true when the field has a problem, and then nothing
    // is saved. The marks are cleared only after gravar resolves to a truthy result; otherwise
    // they remain, and the person can try again with the same selection.
    if (!campo.cobrarErros() && (await gravar(gesto))) limpar()
  }

  async function adiar() {
    // Changes the planned payment date and leaves the due date as it is.
    const mudancas = aPagar.map(({ id }) => ({ id, campos: { previstoPara } }))
    await mudarEmLote(mudancas, 'Não consegui adiar todos — confira a lista.')
    // The returned text is the gesture's result, handed to gravar. It is reached only if the batch
    // did not throw, so the count never announces a postponement that was rejected.
    return `${aPagar.length} pagamento(s) programados para ${diaBr(previstoPara)}.`
  }

  // Paid expenses can be reclassified too, so this starts from all the marked ones and not from
  // aPagar. Each is paired with the same chosen category.
  const categorizarAsMarcadas = () => categorizar(marcadas.map(conta => ({ conta, categoriaId })))

  // While a save is running both buttons are disabled, which prevents a second batch over the same
  // marks. Postponing is also disabled when none of the marked expenses can still be paid.
  return (
    <section
      aria-label="Contas marcadas"
      data-sem-aviso
      className="cartao sticky bottom-2 z-10 shadow-lg flex flex-wrap items-end gap-x-4 gap-y-2 border-marca-500 p-3"
    >
      <p className="self-center text-sm font-medium tabular-nums">
        {quantidadeComNome(marcadas.length, 'marcada', 'marcadas')} ·{' '}
        {formatarCentavos(aPagar.reduce((soma, conta) => soma + saldoAPagar(conta), 0))} a pagar
      </p>
      <div className="flex flex-wrap gap-1.5">
        <AcoesDaRemessa marcadas={marcadas} limpar={limpar} />
      </div>
      <div className="flex items-end gap-1.5">
        <CampoForm label="Pagar em" error={data.erros.previstoPara} className="sm:w-40">
          <CampoData value={previstoPara} aoMudar={setPrevistoPara} />
        </CampoForm>
        <Botao variante="secundario" disabled={gravando || !aPagar.length} onClick={() => agir(data, adiar)}>
          Adiar
        </Botao>
      </div>
      <div className="flex min-w-0 items-end gap-1.5">
        <CampoForm label="Nova categoria" error={categoria.erros.categoriaId} className="sm:w-40">
          <SeletorDeCategoria value={categoriaId} aoMudar={setCategoriaId} />
        </CampoForm>
        <Botao variante="secundario" disabled={gravando} onClick={() => agir(categoria, categorizarAsMarcadas)}>
          Categorizar
        </Botao>
      </div>
    </section>
  )
}
