/*
 * Window that raises or lowers the VR, VA and VT values of several profiles by a percentage from a
 * given month on. The percentage, month, fields and ticked profiles are local state, and the
 * adjusted profiles are worked out again at each render. That one result feeds the button's count
 * and is what gets applied. Confirming hands the new profiles to trocar, which changes the draft,
 * and then closes the window.
 */
import { useState } from 'react'
import { mesBr } from '@/data/calendario/textos'
import { alternar } from '@/data/empresa/alternar'
import { pluralizar } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { LinhaDeMarcar, NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { Janela } from '@/data/ui/janelas/Janela'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { competenciaDoProximoPedido } from '../../compraDeBeneficio'
import type { PerfilBeneficio } from '../../tipos'
import { nomeDoPerfil, perfilArquivado } from '../perfis'
import {
  CAMPOS_REAJUSTAVEIS_DO_PERFIL,
  comOPassadoSalvo,
  percentualDeReajusteServe,
  reajustarPerfil,
} from '../reajuste'
import { numeroDigitado } from './campos'
import { autoriaDeAgora } from './VersoesDoPerfil'

/**
 * Labels for the tick boxes and the preview. A field added to CAMPOS_REAJUSTAVEIS_DO_PERFIL needs
 * its entry here too, or its box would have no text.
 */
const SIGLAS = { vrValorDiaCentavos: 'VR', vaValorCentavos: 'VA', vtValorDiaCentavos: 'VT' }

interface Props {
  perfis: readonly PerfilBeneficio[]
  /**
   * Saved versions by id; a profile that was not saved yet has no entry.
   */
  salvos: ReadonlyMap<string, PerfilBeneficio>
  escolhidoId?: string
  /**
   * Takes many profiles at once, so a whole adjustment goes through in one call.
   */
  trocar: (...perfis: PerfilBeneficio[]) => void
  aoFechar: () => void
}

export function JanelaDoReajuste({ perfis, salvos, escolhidoId, trocar, aoFechar }: Props) {
  const [texto, setTexto] = useState('')
  // Passed as a function so the default month is worked out on mount and not again at each
  // keystroke.
  const [aPartirDe, setAPartirDe] = useState(() => competenciaDoProximoPedido())
  // VT starts unticked: it is adjusted when the user asks for it.
  const [campos, setCampos] = useState(['vrValorDiaCentavos', 'vaValorCentavos'])
  const [ids, setIds] = useState(escolhidoId ? [escolhidoId] : [])
  const pct = numeroDigitado(texto)
  const serve = percentualDeReajusteServe(pct)
  const reajustar = (perfil: PerfilBeneficio) => reajustarPerfil(perfil, { pct, aPartirDe, campos }, autoriaDeAgora())
  // An unticked profile gives false and one that reajustarPerfil leaves without a result gives
  // undefined; || [] turns both into nothing. With three ticked and one of them unchanged, the
  // button says 2, and with none left it is disabled.
  const reajustados = perfis.flatMap(perfil => (ids.includes(perfil.id) && reajustar(perfil)?.perfil) || [])

  // Text under each profile, ticked or not, so the effect can be seen before choosing. The month
  // conflict is tested first and therefore shows even before a percentage is typed.
  function previa(perfil: PerfilBeneficio): string | undefined {
    // The <= refuses the same month as well: if the profile has values from March on, choosing
    // March gives this message and April goes ahead.
    if (perfil.vigenteDe && aPartirDe <= perfil.vigenteDe)
      return `Já tem valores novos a partir de ${mesBr(perfil.vigenteDe)}: escolha um mês depois desse.`
    // Without a usable percentage the line stays blank, instead of claiming that no value changes.
    if (!serve) return undefined
    // A change from 3000 to 3135 centavos, which is 4.5%, becomes one "VR … → …" piece, and the
    // pieces are joined by a dot. The "Nenhum valor muda." text depends on reajustar giving no
    // result; an empty list of changes would give an empty line instead.
    const mudancas = reajustar(perfil)?.mudancas.map(
      ({ campo, antes, depois }) => `${SIGLAS[campo]} ${formatarCentavos(antes)} → ${formatarCentavos(depois)}`,
    )
    return mudancas?.join(' · ') ?? 'Nenhum valor muda.'
  }

  function aplicar() {
    // Pairs each adjusted profile with its saved version, undefined if there is none, so that
    // comOPassadoSalvo can work from both.
    trocar(...reajustados.map(perfil => comOPassadoSalvo(perfil, salvos.get(perfil.id))))
    aoFechar()
  }

  return (
    <Janela
      open
      aoFechar={aoFechar}
      title="Reajustar perfis"
      principal={{
        rotulo: `Reajustar ${pluralizar(reajustados.length, 'perfil', 'perfis')}`,
        disabled: !reajustados.length,
        aoClicar: aplicar,
      }}
    >
      <div className="flex flex-col gap-3">
        <GradeDoFormulario minimo="11rem">
          <CampoForm label="Reajuste (%)" error={!!texto.trim() && !serve && 'De −50 a 100, menos zero.'}>
            <CampoTexto className="text-right tabular-nums" placeholder="4,5" value={texto} aoMudar={setTexto} />
          </CampoForm>
          <CampoForm label="A partir de">
            <CampoMes valor={aPartirDe} aoMudar={setAPartirDe} />
          </CampoForm>
        </GradeDoFormulario>
        <fieldset className="flex gap-x-6">
          <legend className="text-sm font-medium text-slate-700">Valores</legend>
          {CAMPOS_REAJUSTAVEIS_DO_PERFIL.map(campo => (
            <LinhaDeMarcar
              key={campo}
              checked={campos.includes(campo)}
              aoMudar={sim => setCampos(alternar(campos, campo, sim))}
            >
              {SIGLAS[campo]}
            </LinhaDeMarcar>
          ))}
        </fieldset>
        <fieldset>
          <legend className="text-sm font-medium text-slate-700">Perfis</legend>
          {perfis.map(perfil => (
            <LinhaDeMarcar
              key={perfil.id}
              checked={ids.includes(perfil.id)}
              detalhe={previa(perfil)}
              aoMudar={sim => setIds(alternar(ids, perfil.id, sim))}
            >
              {nomeDoPerfil(perfil)}
              {perfilArquivado(perfil) && ' (arquivado)'}
            </LinhaDeMarcar>
          ))}
        </fieldset>
        <NotaDoFormulario>Os meses de antes ficam como estão. O reajuste só vale depois de Salvar.</NotaDoFormulario>
      </div>
    </Janela>
  )
}
