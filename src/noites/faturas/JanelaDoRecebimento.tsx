/*
 * Window that records money received against an event invoice. The balance still owed and the
 * accounts able to take it come from the invoice, the user adjusts amount, discount, date and
 * account, and `receber` sends everything through `agirNaFatura`. The amount follows the discount
 * until someone types one. The key and the amount already settled are fixed when the window opens,
 * so they stay the same through later renders and retries.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { SeletorDeConta } from '@/financeiro/contas/SeletorDeConta'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { validarDiaDoRecebimento } from '@/financeiro/registrarRecebimento'
import type { FaturaDeEvento } from '../tipos'
import { agirNaFatura } from './chamada'
import { abatidoDaFatura, recebeDasCasas, saldoDaFaturaDeEvento } from './fatura'

interface Props {
  fatura: FaturaDeEvento
  contas: readonly ContaFinanceira[]
  aoFechar: () => void
}

export function JanelaDoRecebimento({ fatura, contas, aoFechar }: Props) {
  const hoje = diaDeHoje()
  const falta = saldoDaFaturaDeEvento(fatura)
  const daEmpresa = contas.filter(conta => recebeDasCasas(conta, fatura))
  // A mesma em todas as tentativas: uma resposta que se perdeu não lança o dinheiro duas vezes.
  const [chave] = useState(novoId)
  // Starts on today, which is also the latest day the date field offers.
  const [em, setEm] = useState(hoje)
  const [digitado, setDigitado] = useState<number>()
  const [descontoCentavos, setDesconto] = useState(0)
  // Until something is typed, the amount is the balance less the discount: 100000 owed with a
  // 15000 discount suggests 85000. The floor of zero covers a discount larger than the balance. A
  // typed amount, zero included, wins and no longer moves with the discount.
  const valorCentavos = digitado ?? Math.max(0, falta - descontoCentavos)
  // Searched only among the accounts that can receive for this invoice. With no default the value
  // is an empty string, which `receber` leaves out of the call.
  const [contaBancariaId, setConta] = useState(() => daEmpresa.find(conta => conta.recebimentoPadrao)?.id ?? '')
  // Held in state so that it remains what the user saw on opening, even if `fatura` changes while
  // the window is open.
  const [recebidoVistoCentavos] = useState(() => abatidoDaFatura(fatura))
  // The sum is checked, not the amount alone, so a discount may settle the whole balance: 10000
  // owed and 10000 discounted gives an amount of 0 and still passes.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    valorCentavos: !(valorCentavos + descontoCentavos > 0) && 'Informe o valor recebido.',
    em: validarDiaDoRecebimento(em, hoje),
  }))

  async function receber() {
    if (cobrarErros()) return
    return agirNaFatura({
      acao: 'receber',
      chave,
      faturaId: fatura.id,
      valorCentavos,
      ...(descontoCentavos > 0 && { descontoCentavos }),
      em,
      ...(contaBancariaId && { contaBancariaId }),
      recebidoVistoCentavos,
    })
  }

  return (
    <JanelaDeAcao
      title={`Recebimento da fatura ${fatura.numero}`}
      subtitulo={`Falta receber ${formatarCentavos(falta)}.`}
      aoFechar={aoFechar}
      principal={{ rotulo: 'Dar baixa', oQueSeFazia: 'dar baixa na fatura', fazer: receber }}
    >
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Valor recebido" required error={erros.valorCentavos}>
          <CampoDinheiro valueCents={valorCentavos} aoMudar={setDigitado} />
        </CampoForm>
        <CampoForm label="Desconto" hint="Do que a casa contestou, e já não vai pagar.">
          <CampoDinheiro valueCents={descontoCentavos} aoMudar={setDesconto} />
        </CampoForm>
        <CampoForm label="Data do recebimento" required error={erros.em}>
          <CampoData value={em} max={hoje} aoMudar={setEm} />
        </CampoForm>
        {daEmpresa.length > 0 && (
          <CampoForm label="Conta" className="sm:col-span-2">
            <SeletorDeConta contas={daEmpresa} vazio="Não informar" value={contaBancariaId} aoMudar={setConta} />
          </CampoForm>
        )}
      </GradeDoFormulario>
    </JanelaDeAcao>
  )
}
