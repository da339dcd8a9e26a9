/*
 * Records money received on an event invoice, in full or in part, with an optional discount. The
 * amount follows the open balance until the user types one, and whatever remains uncovered opens a
 * field for its new due date. The chosen account is checked against the issuing company, and a
 * refusal blocks the action until the account changes or the check is satisfied. On confirmation
 * all of it goes out in a single agirNaFatura call.
 */
import { novoId } from '@nuvem/comum/caminhos'
import { useState } from 'react'
import type { Dia } from '@/data/calendario/dias'
import { hoje as diaDeHoje } from '@/data/calendario/fuso'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { validarDiaDoRecebimento } from '@/faturamento/receber/registrarRecebimento'
import { SeletorDeConta } from '@/financeiro/contas/SeletorDeConta'
import type { ContaFinanceira } from '@/financeiro/contas/tipos'
import { AvisoBaixaEntreEmpresas } from '@/financeiro/entreEmpresas/AvisoBaixaEntreEmpresas'
import { useEntreEmpresas } from '@/financeiro/entreEmpresas/useEntreEmpresas'
import { veredictoDaBaixa } from '@/financeiro/entreEmpresas/veredictoDaBaixa'
import type { FaturaDeEvento } from '../tiposDaNoite'
import { agirNaFatura } from './chamada'
import { abatidoDaFatura, recebeDasCasas, saldoDaFaturaDeEvento, TOLERANCIA_CENTAVOS } from './fatura'
import { emissoraDaFatura } from './faturaDeEventoComoFatura'

interface Props {
  fatura: FaturaDeEvento
  contas: readonly ContaFinanceira[]
  aoFechar: () => void
}

export function JanelaDoRecebimento({ fatura, contas, aoFechar }: Props) {
  const hoje = diaDeHoje()
  const aberto = saldoDaFaturaDeEvento(fatura)
  const recebem = contas.filter(recebeDasCasas)
  // Only the issuing company matters here: it picks the default account and is what the account is
  // compared with.
  const titulo = { empresaId: emissoraDaFatura(fatura) }
  // A mesma em todas as tentativas: uma resposta que se perdeu não lança o dinheiro duas vezes.
  const [chave] = useState(novoId)
  const [em, setEm] = useState(hoje)
  // Undefined until something is typed, so a discount lowers the amount by itself. With 50,000
  // open and a discount of 5,000, the field shows 45,000 and nothing is missing; typing 20,000
  // then leaves falta at 25,000.
  const [digitado, setDigitado] = useState<number>()
  const [descontoCentavos, setDesconto] = useState(0)
  const valorCentavos = digitado ?? Math.max(0, aberto - descontoCentavos)
  // Negative when more than the balance is entered, in which case no due date is asked for or
  // sent.
  const falta = aberto - valorCentavos - descontoCentavos
  // A due date still ahead is kept for the remainder; one that is today or past starts empty, to
  // be chosen.
  const [restoVenceEm, setRestoVenceEm] = useState<Dia | ''>(fatura.dataVencimento > hoje ? fatura.dataVencimento : '')
  // Preselects the default receiving account of the issuing company, or none. It runs on the first
  // render only, so later changes to contas do not alter the choice.
  const [contaBancariaId, setConta] = useState(
    () => recebem.find(um => um.recebimentoPadrao && um.empresaId === titulo.empresaId)?.id ?? '',
  )
  const [entreEmpresas, confirmarEntreEmpresas] = useState(false)
  const { politica, nomeDaEmpresa } = useEntreEmpresas()
  // Worked out again on every render, so changing the account or confirming updates both the
  // warning and the error below.
  const veredicto = veredictoDaBaixa({
    titulo,
    politica,
    nomeDaEmpresa,
    tipo: 'receber',
    confirmou: entreEmpresas,
    por: '',
    agoraIso: '',
    conta: recebem.find(({ id }) => id === contaBancariaId),
  })
  // Fixed at opening, so the call reports the settled amount this window started from even if
  // fatura changes meanwhile.
  const [recebidoVistoCentavos] = useState(() => abatidoDaFatura(fatura))
  // Amount and discount count together, so a discount alone is accepted: 0 received with 5,000
  // discounted passes, 0 with 0 does not.
  const { erros, cobrarErros } = useErrosDoFormulario(() => ({
    valorCentavos: !(valorCentavos + descontoCentavos > 0) && 'Informe o valor recebido.',
    em: validarDiaDoRecebimento(em, hoje),
    conta: veredicto.recusa,
  }))

  async function receber() {
    if (cobrarErros()) return
    // Optional fields are left out rather than sent empty. The confirmation goes only with an
    // account, and the new due date only when the remainder exceeds the tolerance and a date was
    // given.
    return agirNaFatura({
      acao: 'receber',
      chave,
      faturaId: fatura.id,
      valorCentavos,
      ...(descontoCentavos > 0 && { descontoCentavos }),
      em,
      ...(contaBancariaId && { contaBancariaId, entreEmpresas }),
      ...(falta > TOLERANCIA_CENTAVOS && restoVenceEm && { restoVenceEm }),
      recebidoVistoCentavos,
    })
  }

  return (
    <JanelaDeAcao
      title={`Recebimento da fatura ${fatura.numero}`}
      subtitulo={`Falta receber ${formatarCentavos(aberto)}.`}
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
        {falta > TOLERANCIA_CENTAVOS && (
          <CampoForm label="O resto vence em" hint={`Ficam faltando ${formatarCentavos(falta)}.`}>
            <CampoData value={restoVenceEm} min={em} aoMudar={setRestoVenceEm} />
          </CampoForm>
        )}
        {recebem.length > 0 && (
          <CampoForm label="Conta" className="sm:col-span-2" error={erros.conta}>
            <SeletorDeConta
              contas={recebem}
              vazio="Não informar"
              value={contaBancariaId}
              aoMudar={id => {
                setConta(id)
                // The confirmation was given for the previous account, so another account has to
                // be confirmed afresh.
                confirmarEntreEmpresas(false)
              }}
            />
          </CampoForm>
        )}
      </GradeDoFormulario>
      <AvisoBaixaEntreEmpresas
        tipo="receber"
        veredicto={veredicto}
        nomeDaEmpresa={nomeDaEmpresa}
        confirmado={entreEmpresas}
        aoConfirmar={confirmarEntreEmpresas}
      />
    </JanelaDeAcao>
  )
}
