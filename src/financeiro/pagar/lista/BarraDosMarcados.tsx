import { useState } from 'react'
import { ehDiaIso } from '@/data/calendario/dias'
import { diaBr, quantidadeComNome } from '@/data/calendario/textos'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { useToast } from '@/data/ui/avisos/toasts'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDeFiltro } from '@/data/ui/listas/filtros'
import { Botao } from '@/data/ui/pagina/Botao'
import { mensagemDeErro } from '@/sessao/erros/frases'
import type { Despesa } from '../../despesa'
import { SeletorDeCategoria } from '../../plano/seletores'
import { AcoesDaRemessa } from '../../remessa/AcoesDaRemessa'
import { saldoAPagar } from '../../saldoDaDespesa'
import { mudarEmLote } from '../mudarEmLote'
import { aindaSePaga } from '../recusaDaBaixa'
import { categorizar } from './categorizar'

export function BarraDosMarcados({ marcadas, limpar }: { marcadas: Despesa[]; limpar: () => void }) {
  const notificar = useToast()
  const [previstoPara, setPrevistoPara] = useState('')
  const [categoriaId, setCategoriaId] = useState('')
  const [ocupada, setOcupada] = useState(false)
  const aPagar = marcadas.filter(aindaSePaga)

  const agir = (gesto: () => Promise<string>) => () => {
    setOcupada(true)
    gesto()
      .then(feito => {
        notificar(feito)
        limpar()
      })
      .catch(erro => notificar(mensagemDeErro(erro), 'error'))
      .finally(() => setOcupada(false))
  }

  async function adiar() {
    if (!ehDiaIso(previstoPara)) throw new Error('Escolha a data.')
    const mudancas = aPagar.map(({ id }) => ({ id, campos: { previstoPara } }))
    await mudarEmLote(mudancas, 'Não consegui adiar todos — confira a lista.')
    return `${aPagar.length} pagamento(s) programados para ${diaBr(previstoPara)}.`
  }

  async function categorizarAsMarcadas() {
    if (!categoriaId) throw new Error('Escolha a categoria.')
    return categorizar(marcadas.map(conta => ({ conta, categoriaId })))
  }

  return (
    <section
      aria-label="Contas escolhidas"
      data-sem-aviso
      className="cartao sticky bottom-2 z-10 shadow-lg flex flex-wrap items-end gap-x-4 gap-y-2 border-marca-500 p-3"
    >
      <p className="self-center text-sm font-medium tabular-nums">
        {quantidadeComNome(marcadas.length, 'escolhida', 'escolhidas')} ·{' '}
        {formatarCentavos(aPagar.reduce((soma, conta) => soma + saldoAPagar(conta), 0))} a pagar
      </p>
      <div className="flex items-end gap-1.5">
        <CampoDeFiltro nome="Pagar em">
          <CampoData value={previstoPara} onChange={setPrevistoPara} />
        </CampoDeFiltro>
        <Botao variante="secundario" disabled={ocupada || !aPagar.length} onClick={agir(adiar)}>
          Adiar
        </Botao>
      </div>
      <div className="flex min-w-0 items-end gap-1.5">
        <CampoDeFiltro nome="Nova categoria">
          <SeletorDeCategoria value={categoriaId} onChange={setCategoriaId} />
        </CampoDeFiltro>
        <Botao variante="secundario" disabled={ocupada} onClick={agir(categorizarAsMarcadas)}>
          Categorizar
        </Botao>
      </div>
      <AcoesDaRemessa {...{ marcadas, limpar }} />
    </section>
  )
}
