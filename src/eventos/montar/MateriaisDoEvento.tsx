/*
 * Edits the list of materials of an event, one row per material with description, quantity and
 * unit cost. It keeps no state: a change builds a new list and hands it to the caller, whose next
 * render brings it back through the props.
 */
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover } from '@/data/ui/formulario/linhas'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { valor } from '../noite/valores'
import type { FormularioDoEvento as Formulario } from './formularioDoEvento'

type Materiais = Formulario['materiais']

interface Props {
  /**
   * Treated as read-only; adding, changing and removing work on copies, so React sees a new list.
   */
  materiais: Materiais
  aoMudar: (materiais: Materiais) => void
}

export const MateriaisDoEvento = ({ materiais, aoMudar }: Props) => (
  <div className="flex flex-col gap-2">
    {materiais.map((material, i) => {
      // Replaces row i and keeps its other fields. Rows have no id, so the position is their
      // identity. In the quantity field, -3 and unreadable text both become 0, and 0 is displayed
      // as a blank box, so the person can clear it and type again.
      const trocarMaterial = (mudanca: Partial<typeof material>) =>
        aoMudar(materiais.with(i, { ...material, ...mudanca }))
      return (
        <GradeDoFormulario key={i} minimo="9rem">
          <CampoForm label="Material">
            <CampoTexto
              maxLength={160}
              value={material.descricao}
              aoMudar={descricao => trocarMaterial({ descricao })}
            />
          </CampoForm>
          <CampoForm label="Quantidade">
            <CampoTexto
              type="number"
              min={0}
              value={material.quantidade || ''}
              aoMudar={texto => trocarMaterial({ quantidade: Math.max(0, Number(texto) || 0) })}
            />
          </CampoForm>
          <CampoForm label="Custo de cada">
            <CampoDinheiro
              valueCents={valor(material.custoUnitCentavos)}
              aoMudar={custoUnitCentavos => trocarMaterial({ custoUnitCentavos })}
            />
          </CampoForm>
          <BotaoRemover
            className="self-end"
            aria-label={`Remover: ${material.descricao || `material ${i + 1}`}`}
            onClick={() => aoMudar(materiais.toSpliced(i, 1))}
          />
        </GradeDoFormulario>
      )
    })}
    <BotaoAdicionar
      className={CAMPO_INTEIRO}
      onClick={() => aoMudar([...materiais, { descricao: '', quantidade: 1, custoUnitCentavos: 0 }])}
    >
      Material
    </BotaoAdicionar>
  </div>
)
