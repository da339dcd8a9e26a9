/*
 * Edits the days on which payroll items and taxes fall due in the projection. The two saved groups
 * are flattened into one draft, so that all the fields share the same rendering and checking, and
 * are split again when saving. The key lists of the two groups drive all of this: they give the
 * labels, the order on screen and the group in which a field is written.
 */
import { gravarEdicao } from '@/data/gravacao/edicao'
import { soDigitos } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { useErrosDoFormulario } from '@/data/ui/formulario/useErrosDoFormulario'
import { useRascunho } from '@/data/ui/formulario/useRascunho'
import { JanelaDeAcao } from '@/data/ui/janelas/JanelaDeAcao'
import { type diasDeVencimento, vencimentoServe } from '../ajustesDoCaixa'

/**
 * A key added here appears in the window and is saved under compromissos without further code.
 */
const DA_FOLHA = {
  salarioDiaUtil: 'Qual dia útil (o sábado conta)',
  salarioDia: 'Salário: dia do mês',
  fgtsDia: 'FGTS',
  inssDia: 'INSS',
  irrfDia: 'IRRF',
  beneficiosDiaMesAnterior: 'Vales (no mês anterior)',
  decimoPrimeiraParcela: '1ª parcela do 13º (MM-DD)',
  decimoSegundaParcela: '2ª parcela do 13º (MM-DD)',
}
/**
 * These keys go under tributos. They must not repeat one from DA_FOLHA, because both groups live
 * in the same flat draft and one value would overwrite the other.
 */
const DOS_TRIBUTOS = {
  issDia: 'ISS, sem calendário do município',
  pisCofinsDia: 'PIS e COFINS',
  irpjCsllDia: 'IRPJ e CSLL',
  dasDia: 'DAS',
}

/**
 * Values are mixed: the salary mode and the 13th-salary dates are text, the other days are
 * numbers.
 */
type Dias = Record<string, unknown>

/**
 * Copies just the keys of the group. A key missing from the draft still comes out, with the value
 * undefined.
 */
const diasDo = (grupo: object, dias: Dias) => Object.fromEntries(Object.keys(grupo).map(campo => [campo, dias[campo]]))

/**
 * Undoes the flattening. salarioModo is added by hand because it has its own select and is not in
 * DA_FOLHA. Both salary days are written, including the one hidden at the moment, so changing the
 * mode does not lose the other day.
 */
const diasParaGravar = (dias: Dias) => ({
  compromissos: { salarioModo: dias.salarioModo, ...diasDo(DA_FOLHA, dias) },
  tributos: diasDo(DOS_TRIBUTOS, dias),
})

interface Props {
  vencimentos: ReturnType<typeof diasDeVencimento>
  aoFechar: () => void
}

export function JanelaDosVencimentos({ vencimentos, aoFechar }: Props) {
  const {
    form: dias,
    salvo,
    mudar: setDias,
  } = useRascunho<Dias>(() => ({ ...vencimentos.compromissos, ...vencimentos.tributos }))
  // The salary follows either a fixed day or a working day, and the field of the other mode is
  // hidden: 11 of the 12 fields are on screen.
  const semUso = dias.salarioModo === 'dia-fixo' ? 'salarioDiaUtil' : 'salarioDia'
  const campos = Object.entries({ ...DA_FOLHA, ...DOS_TRIBUTOS }).filter(([campo]) => campo !== semUso)

  // A valid day yields false and an invalid one yields the message. Only the fields on screen are
  // checked, so saving is not blocked by an error the user has no field to correct.
  const { erros, cobrarErros } = useErrosDoFormulario<string>(() =>
    Object.fromEntries(
      campos.map(([campo]) => [campo, !vencimentoServe(campo, dias[campo]) && 'Esse dia não existe.']),
    ),
  )

  // Stops before writing if a field has an error. The saved and the edited days go through the
  // same diasParaGravar, so the before and after handed to gravarEdicao have the same shape.
  async function fazer() {
    if (cobrarErros()) return
    await gravarEdicao('financeiro_config', 'caixa', diasParaGravar(salvo), diasParaGravar(dias), { criar: true })
    return 'Dias de vencimento salvos.'
  }

  // The 13th-salary dates keep their text because the dash matters: "11-30" reduced to digits
  // would be the number 1130. The other fields become numbers; an emptied one becomes 0, which the
  // || shows as blank instead of "0".
  return (
    <JanelaDeAcao
      title="Dias de vencimento"
      subtitulo="Só para a projeção. O salário e o 13º seguem os dias de pagamento do DP, na empresa que os tem."
      aoFechar={aoFechar}
      principal={{ rotulo: 'Salvar', oQueSeFazia: 'os dias de vencimento', fazer }}
    >
      <div className="grid gap-3 sm:grid-cols-2">
        <CampoForm label="O salário sai">
          <Selecao
            value={String(dias.salarioModo)}
            aoEscolher={salarioModo => setDias({ ...dias, salarioModo })}
            opcoes={{ 'quinto-dia-util': 'Num dia útil', 'dia-fixo': 'Num dia fixo' }}
          />
        </CampoForm>
        {campos.map(([campo, rotulo]) => (
          <CampoForm key={campo} label={rotulo} error={erros[campo]}>
            <CampoTexto
              maxLength={5}
              value={String(dias[campo] || '')}
              onChange={({ target: { value } }) =>
                setDias({ ...dias, [campo]: campo.startsWith('decimo') ? value : Number(soDigitos(value)) })
              }
            />
          </CampoForm>
        ))}
      </div>
    </JanelaDeAcao>
  )
}
