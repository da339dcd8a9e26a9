/*
 * Edits the IBS/CBS block of the catalogue: the switch, the test rates, the 2027 CBS rate, the
 * default codes and the confirmation box. Values come straight from edicao.config, and each change
 * goes back through edicao.mudar, so nothing is held here. Rows of similar fields are generated
 * from the two tables of constants.
 */
import { soDigitos } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import type { ConfigDoIbsCbs } from '../tipos'
import { CaixaDeConfirmacao, CampoDePercentual, type ComEdicao } from './campos'

/** Nenhuma das alíquotas de teste chega perto: acima disto, faltou a vírgula. */
const MAIOR_ALIQUOTA_DE_TESTE = 5
/**
 * The 2027 field needs its own, higher ceiling: under the test limit of 5, a rate of 8 would be
 * out of range.
 */
const MAIOR_CBS = 30

const DE_TESTE = [
  ['cbsPct', 'CBS (%)'],
  ['ibsUfPct', 'IBS do estado (%)'],
  ['ibsMunPct', 'IBS do município (%)'],
] as const

/**
 * Field, label and maximum digits. Typing is cut at that length, so 0001 in the CST field becomes
 * 000, but a shorter code gets no message here.
 */
const CODIGOS = [
  ['cstPadrao', 'CST padrão', 3],
  ['cClassTribPadrao', 'cClassTrib padrão', 6],
  ['cIndOpPadrao', 'cIndOp padrão', 6],
] as const

export function IbsCbs({ edicao }: ComEdicao) {
  const { ibscbs } = edicao.config
  // The patch replaces the whole ibscbs object in the catalogue, so the current fields are spread
  // first; without that, changing one rate would drop the others.
  const mudar = (campos: Partial<ConfigDoIbsCbs>) => edicao.mudar({ ibscbs: { ...ibscbs, ...campos } })
  // A disabled fieldset disables the form controls inside it, so read-only users need no flag on
  // each field. The 2027 rate may be blank: the field works with null for empty, while the config
  // holds undefined, hence the conversion both ways.
  return (
    <fieldset disabled={!edicao.podeEditar} className="min-w-0">
      <div className="mb-2 flex flex-wrap items-start justify-between gap-x-4">
        <LinhaDeMarcar checked={ibscbs.ligado} aoMudar={ligado => mudar({ ligado })}>
          Informar IBS e CBS na nota
        </LinhaDeMarcar>
        <CaixaDeConfirmacao edicao={edicao} chave="ibscbs" nome="IBS/CBS" aConfirmar={ibscbs.aConfirmar} />
      </div>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        {DE_TESTE.map(([campo, rotulo]) => (
          <CampoDePercentual
            key={campo}
            edicao={edicao}
            rotulo={rotulo}
            max={MAIOR_ALIQUOTA_DE_TESTE}
            valor={ibscbs[campo]}
            aoMudar={pct => mudar({ [campo]: pct })}
          />
        ))}
        <CampoDePercentual
          aceitaVazio
          minExclusivo
          edicao={edicao}
          rotulo="CBS de 2027 (%)"
          dica="Quando for publicada."
          max={MAIOR_CBS}
          valor={ibscbs.cbsPct2027 ?? null}
          aoMudar={pct => mudar({ cbsPct2027: pct ?? undefined })}
        />
        {CODIGOS.map(([campo, rotulo, digitos]) => (
          <CampoForm key={campo} label={rotulo}>
            <CampoTexto
              inputMode="numeric"
              value={ibscbs[campo]}
              aoMudar={texto => mudar({ [campo]: soDigitos(texto).slice(0, digitos) })}
            />
          </CampoForm>
        ))}
      </GradeDoFormulario>
    </fieldset>
  )
}
