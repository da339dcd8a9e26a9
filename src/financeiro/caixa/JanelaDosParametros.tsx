/*
 * Edits the rules that apply to every cash box and saves them together. Each field changes a
 * draft, and nothing is written until Salvar is pressed. Amounts are held in centavos; the number
 * of days is typed as text and goes through soDigitos and Number before it reaches the draft.
 */
import { useParametrosDP } from '@/cadastro/parametros'
import { soDigitos } from '@/data/texto/basico'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import type { ParametrosDoCaixa } from './parametros'

export function JanelaDosParametros({ params, aoFechar }: { params: ParametrosDoCaixa; aoFechar: () => void }) {
  const { salvar } = useParametrosDP()
  // The name caixinha matters: the shorthand in fazer turns it into the key under which the rules
  // are saved, so renaming the variable alone would change that key.
  const { form: caixinha, salvo, mudar: trocar } = useRascunho(() => params)
  // Hands trocar a complete object, the changed field laid over the current draft.
  const mudar = (campos: Partial<ParametrosDoCaixa>) => trocar({ ...caixinha, ...campos })
  // Sends the draft along with the salvo value, both under the same key. The message follows only
  // once salvar resolves, so a failed save doesn't yield the success text.
  const fazer = () => salvar({ caixinha }, { caixinha: salvo }).then(() => 'Regras dos caixas salvas.')
  return (
    <JanelaDeAcao
      title="Regras dos caixas"
      subtitulo="Valem para todos os caixas do ambiente."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', oQueSeFazia: 'as regras dos caixas', fazer }}
    >
      <CampoForm label="Teto da gaveta" hint="Zero: sem teto.">
        <CampoDinheiro valueCents={caixinha.tetoCentavos} aoMudar={tetoCentavos => mudar({ tetoCentavos })} />
      </CampoForm>
      <CampoForm
        label="Diferença aceita sem aprovação"
        hint="Zero: toda diferença espera outra pessoa. As já lançadas ficam com o limite da época."
      >
        <CampoDinheiro
          valueCents={caixinha.limiteAprovacaoCentavos}
          aoMudar={limiteAprovacaoCentavos => mudar({ limiteAprovacaoCentavos })}
        />
      </CampoForm>
      <CampoForm label="Dias sem contar até cobrar a contagem">
        <CampoTexto
          inputMode="numeric"
          maxLength={3}
          value={caixinha.diasSemContarParaCobrar}
          aoMudar={diasSemContarParaCobrar =>
            mudar({ diasSemContarParaCobrar: Number(soDigitos(diasSemContarParaCobrar)) })
          }
        />
      </CampoForm>
      <LinhaDeMarcar
        checked={caixinha.contagemCega}
        detalhe="Quem conta só vê o esperado depois de digitar."
        aoMudar={contagemCega => mudar({ contagemCega })}
      >
        Contagem cega
      </LinhaDeMarcar>
    </JanelaDeAcao>
  )
}
