/*
 * Lists the companies with a checkbox for each and records how they relate to the instrument being
 * edited. Under type ACT a tick puts the company's id in empresaIds; under the other types it
 * creates an anexo, which can also be marked as preponderant with a written reason. Both lists
 * belong to the parent's draft and change through trocar as new arrays. Changing the type leaves
 * the other list in the draft, and instrumentoParaGravar drops the one that does not apply.
 */
import type { ReactNode } from 'react'
import type { Empresa } from '@/cadastro/tipos'
import { agoraEmISO } from '@/data/calendario/fuso'
import { CampoForm, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { AnexoDoInstrumento } from '../../instrumentos'
import type { InstrumentoEditado } from './edicao'

interface PropsDoAnexo {
  empresa: Empresa
  instrumentoId: string
  /**
   * Undefined means the company is not attached; the checkbox has no other source.
   */
  anexo: AnexoDoInstrumento | undefined
  erro: ReactNode
  /**
   * Null asks for the anexo to be removed.
   */
  aoMudar: (anexo: AnexoDoInstrumento | null) => void
}

/**
 * Unticking the company discards the flag, the reason and the moment, so ticking again starts from
 * a fresh anexo. Unticking just the preponderant box hides the reason but keeps its text, which
 * comes back if the box is ticked again. An emptied reason is stored as null.
 */
const Anexo = ({ empresa, instrumentoId, anexo, erro, aoMudar }: PropsDoAnexo) => (
  <>
    <LinhaDeMarcar
      checked={!!anexo}
      aoMudar={marcada =>
        aoMudar(
          marcada
            ? { empresaId: empresa.id, instrumentoId, preponderante: false, justificativa: null, em: agoraEmISO() }
            : null,
        )
      }
    >
      {empresa.nome}
    </LinhaDeMarcar>
    <div className="ml-6.5">
      <LinhaDeMarcar
        checked={!!anexo?.preponderante}
        disabled={!anexo}
        aoMudar={preponderante => anexo && aoMudar({ ...anexo, preponderante })}
      >
        Atividade preponderante
      </LinhaDeMarcar>
      {anexo?.preponderante && (
        <CampoForm
          label="Por que é a atividade preponderante"
          required
          error={erro}
          ajuda="A CLT (art. 581, §2º) define a atividade preponderante; é decisão de quem conhece a empresa, não do sistema. Ex.: 80% do faturamento é vigilância."
          className="pb-2"
        >
          <CampoTexto
            value={anexo.justificativa ?? ''}
            placeholder="Ex.: 80% do faturamento é vigilância"
            aoMudar={justificativa => aoMudar({ ...anexo, justificativa: justificativa || null })}
          />
        </CampoForm>
      )}
    </div>
  </>
)

interface Props {
  form: InstrumentoEditado
  erros: ErrosPorCampo
  /**
   * Empty for an instrument not yet saved; instrumentoParaGravar later writes the definitive id
   * into the anexos.
   */
  instrumentoId: string
  empresas: readonly Empresa[]
  trocar: (campos: Partial<InstrumentoEditado>) => void
}

export function EmpresasDoInstrumento({ form, erros, instrumentoId, empresas, trocar }: Props) {
  const { tipo, empresaIds, anexos } = form
  const acordo = tipo === 'ACT'
  // Adding does not check for repeats, relying on the box being unticked when the id is absent;
  // removing filters out every occurrence.
  const assinar = (id: string, assinou: boolean) =>
    trocar({ empresaIds: assinou ? [...empresaIds, id] : empresaIds.filter(outra => outra !== id) })
  // Removing before adding keeps one anexo per company. Concatenating an empty array adds nothing,
  // which is how null deletes. Editing A in [A, B] yields [B, A], but the rows follow the order of
  // empresas, so nothing moves on screen.
  const anexar = (id: string, anexo: AnexoDoInstrumento | null) =>
    trocar({ anexos: anexos.filter(({ empresaId }) => empresaId !== id).concat(anexo ?? []) })
  // Rows come from empresas alone: an id or anexo of a company outside that list gets no row and
  // stays in the draft untouched.
  return (
    <SecaoDoFormulario
      id="empresas"
      titulo="Empresas"
      descricao={acordo ? 'As que assinaram o acordo.' : 'As que seguem esta convenção.'}
    >
      <GrupoForm label={acordo ? 'Quem assinou' : 'Quem segue'} required={acordo} error={erros.empresaIds}>
        <ul className="divide-y divide-slate-100 rounded-lg border border-slate-200 px-3">
          {empresas.map(empresa => (
            <li key={empresa.id} className="py-1.5">
              {acordo ? (
                <LinhaDeMarcar
                  checked={empresaIds.includes(empresa.id)}
                  aoMudar={assinou => assinar(empresa.id, assinou)}
                >
                  {empresa.nome}
                </LinhaDeMarcar>
              ) : (
                <Anexo
                  empresa={empresa}
                  instrumentoId={instrumentoId}
                  erro={erros[`anexo:${empresa.id}`]}
                  anexo={anexos.find(({ empresaId }) => empresaId === empresa.id)}
                  aoMudar={anexo => anexar(empresa.id, anexo)}
                />
              )}
            </li>
          ))}
        </ul>
      </GrupoForm>
    </SecaoDoFormulario>
  )
}
