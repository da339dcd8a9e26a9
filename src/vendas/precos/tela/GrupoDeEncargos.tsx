/*
 * Draws one collapsible box of charges: a header button with the total and, once opened, a note
 * and a percentage field for each row. Two flags drive it: aberto says whether the panel is
 * visible, abriu whether it has ever been mounted. The percentages belong to the parent, so an
 * edit goes out through aoMudar and returns in linhas and pct.
 */
import { ChevronDown, Landmark, Scale } from 'lucide-react'
import { useId, useState } from 'react'
import { juntarClasses } from '@/data/texto/basico'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoPercentual } from '@/data/ui/formulario/CampoPercentual'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { type NaturezaDoEncargo, pctDoGrupo } from '../encargosGrupos'

/**
 * The Record type makes a note mandatory for each nature, so a new NaturezaDoEncargo without text
 * fails to compile.
 */
const NOTAS: Readonly<Record<NaturezaDoEncargo, string>> = {
  lei: 'Encargos federais — em regra não se mexe. Mudam com o regime, o CNAE e o FAP da empresa.',
  provisao:
    'Provisões: são as linhas que se aperta para ganhar um contrato. Apertar aqui é assumir o risco de o custo real vir maior.',
}

const NAO_RECOLHIDOS =
  'No Simples Nacional estas linhas não são recolhidas — por isso estão travadas em zero no cálculo, e continuam no papel mostrando zero.'

interface Props {
  titulo: string
  /**
   * Shown as given and not added up from linhas, so the caller must keep the two in step.
   */
  pct: number
  natureza: NaturezaDoEncargo
  linhas: readonly { id: string; rotulo: string; pct: number }[]
  aoMudar: (id: string, pct: number) => void
  /**
   * Locks the fields and adds the NAO_RECOLHIDOS notice; the rows can still be opened and read.
   */
  desabilitado?: boolean
}

export function GrupoDeEncargos({ titulo, pct, natureza, linhas, aoMudar, desabilitado }: Props) {
  // Ties the button to its panel through aria-controls, with an id that stays distinct when
  // several boxes share a page.
  const id = useId()
  // Changes with the button, but is also forced to true by onInvalid on the panel: a field that
  // fails validation while hidden could not be shown or focused otherwise.
  const [aberto, setAberto] = useState(false)
  // Fechada, continua montada: um percentual mal escrito ainda segura o "Salvar".
  const [abriu, setAbriu] = useState(false)
  const Icone = natureza === 'lei' ? Landmark : Scale
  return (
    <div className="rounded-lg border border-slate-200">
      <button
        type="button"
        aria-expanded={aberto}
        aria-controls={id}
        onClick={() => {
          setAberto(!aberto)
          // Goes to true and never back. Unmounting the panel on close would discard the
          // half-typed text together with its validation error.
          setAbriu(true)
        }}
        className="alvo flex w-full items-center gap-2 rounded-lg px-3 py-2 text-left text-sm hover:bg-slate-50"
      >
        <Icone aria-hidden size={16} className="shrink-0 text-slate-500" />
        <span className="min-w-0 flex-1 font-medium text-slate-900">
          {titulo} — <span className="tabular-nums">{pctDoGrupo(pct)}</span>
        </span>
        <span className="shrink-0 text-marca-700">{aberto ? 'fechar' : 'ver linhas'}</span>
        <ChevronDown
          aria-hidden
          size={16}
          className={juntarClasses('shrink-0 text-slate-500 transition-transform', aberto && 'rotate-180')}
        />
      </button>
      {abriu && (
        <div
          id={id}
          hidden={!aberto}
          data-abre-ao-cobrar
          onInvalid={() => setAberto(true)}
          className="flex flex-col gap-3 border-t border-slate-200 p-3"
        >
          <NotaDoFormulario>{NOTAS[natureza]}</NotaDoFormulario>
          {desabilitado && <NotaDoFormulario tom="atencao">{NAO_RECOLHIDOS}</NotaDoFormulario>}
          <GradeDoFormulario minimo={LARGURA_ESTREITA}>
            {linhas.map(linha => (
              <CampoForm key={linha.id} label={linha.rotulo}>
                <CampoPercentual value={linha.pct} disabled={desabilitado} aoMudar={novo => aoMudar(linha.id, novo)} />
              </CampoForm>
            ))}
          </GradeDoFormulario>
        </div>
      )}
    </div>
  )
}
