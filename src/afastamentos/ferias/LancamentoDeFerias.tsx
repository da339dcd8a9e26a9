/*
 * Holds back the holiday form until what it needs is known. Unanswered questions about holidays
 * from before this system come first, then a reading error, a lost connection and the wait for the
 * reading; past these, the form opens with the absences, leave periods and 13th-salary instalments
 * of this one person, under any notices drawn from their terminations.
 */
import type { ComponentProps } from 'react'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { feriasPagasEmTermoSemEfeito } from '../rescisao/jaPago'
import { useRescisaoDaPessoa } from '../rescisao/useRescisaoDaPessoa'
import { feriasDeAntesDoSistema } from './deAntesDoSistema'
import { PerguntaDasFeriasDeAntes } from './FeriasDeAntes'
import { FormularioDeLancamentoDeFerias } from './FormularioDeFerias'
import { useOQueContaNasFerias } from './useOQueContaNasFerias'

/** O formulário, depois de contadas as faltas: cada grupo delas tira dias de direito. */
export function LancamentoDeFerias(
  props: Omit<ComponentProps<typeof FormularioDeLancamentoDeFerias>, 'datasDeFalta' | 'afastada' | 'parcelasDoDecimo'>,
) {
  const { funcionario, registrosDaPessoa } = props
  const { id, nome } = funcionario
  // Both hooks stay above the early returns, since React needs them called in the same order on
  // each render.
  const faltas = useOQueContaNasFerias([id])
  const { todas: rescisoes } = useRescisaoDaPessoa(funcionario)
  // No aoGuardar is passed: the form takes over when funcionario arrives with the answer in it.
  if (feriasDeAntesDoSistema(funcionario, registrosDaPessoa).semResposta.length)
    return <PerguntaDasFeriasDeAntes pessoa={funcionario} aoCancelar={props.aoCancelar} />
  if (faltas.erro) return <ErroComTentar mensagem={faltas.erro} />
  // Tested before the loading state, so if both hold the reader learns why nothing is coming.
  if (faltas.semRede)
    return (
      <Aviso gravidade="atencao" papel="status">
        Sem internet não dá para contar as faltas de {nome}, e delas saem os dias de direito. O lançamento abre aqui
        quando a conexão voltar.
      </Aviso>
    )
  if (faltas.carregando)
    return <p className="text-sm text-slate-600">Lendo as faltas de {nome} para contar os dias de direito…</p>
  return (
    <>
      {feriasPagasEmTermoSemEfeito(rescisoes, funcionario, registrosDaPessoa).map(aviso => (
        <Aviso key={aviso}>{aviso}</Aviso>
      ))}
      <FormularioDeLancamentoDeFerias
        {...props}
        datasDeFalta={faltas.de(id)}
        afastada={faltas.afastada(id)}
        parcelasDoDecimo={faltas.parcelasDoDecimo(id)}
      />
    </>
  )
}
