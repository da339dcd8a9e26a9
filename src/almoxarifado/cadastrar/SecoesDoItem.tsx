/*
 * Supplies two groups of fields for the item window: the certificate data, and the stock limits
 * with the supplier. Neither keeps a draft: values come from form and each change goes back
 * through trocar as a partial update, so the window remains the single owner of what will be
 * saved.
 */
import { useFornecedores } from '@/cadastro/useFornecedores'
import { hoje } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA } from '@/data/ui/formulario/secoes'
import { camposDeTexto } from './camposDeTexto'
import type { FormularioDoItem } from './formularioDoItem'

interface Props {
  form: FormularioDoItem
  /**
   * Receives just the fields that changed, and may take several at once when they have to change
   * together.
   */
  trocar: (campos: Partial<FormularioDoItem>) => void
  erros: ErrosPorCampo
}

/**
 * In the replacement interval, aoMudar comes after the spread and so replaces the one from texto:
 * typing "90 dias" stores "90". The order of those props matters. The consultation date is capped
 * at today, because a lookup cannot have happened in the future.
 */
export function CamposDoCa({ form, trocar, erros }: Props) {
  const { texto } = camposDeTexto(form, trocar)
  return (
    <GradeDoFormulario minimo={LARGURA_ESTREITA}>
      <CampoForm label="CA" error={erros.ca}>
        <CampoTexto {...texto('ca', 20)} inputMode="numeric" />
      </CampoForm>
      <CampoForm label="Validade do CA" error={erros.caValidade}>
        <CampoData value={form.caValidade} aoMudar={caValidade => trocar({ caValidade })} />
      </CampoForm>
      <CampoForm label="Consultado em" error={erros.caConsultadoEm}>
        <CampoData value={form.caConsultadoEm} max={hoje()} aoMudar={caConsultadoEm => trocar({ caConsultadoEm })} />
      </CampoForm>
      <CampoForm label="Trocar a cada (dias)" error={erros.vidaUtilDias}>
        <CampoTexto
          {...texto('vidaUtilDias', 5)}
          inputMode="numeric"
          aoMudar={dias => trocar({ vidaUtilDias: soDigitos(dias) })}
        />
      </CampoForm>
    </GradeDoFormulario>
  )
}

/**
 * Choosing a supplier writes the id and the name in one change, so they cannot drift apart;
 * choosing the empty option finds no supplier and clears the name as well. The free name field
 * appears just while there is no id, which keeps a typed name from contradicting a registered one.
 * Inactive suppliers are left out of the options, except the one this item already uses, so its
 * value can still be shown.
 */
export function EstoqueECompra({ form, trocar, erros }: Props) {
  // While this list is empty the select is not drawn, and an item without a supplier id can still
  // have the name typed.
  const { fornecedores } = useFornecedores()
  const { texto, numero } = camposDeTexto(form, trocar)
  return (
    <>
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Mínimo" error={erros.minimo}>
          <CampoTexto {...numero('minimo')} />
        </CampoForm>
        <CampoForm label="Máximo" error={erros.maximo}>
          <CampoTexto {...numero('maximo')} />
        </CampoForm>
        <CampoForm label="Comprar de" error={erros.multiploCompra} hint="O múltiplo: 12 para caixas de 12.">
          <CampoTexto {...numero('multiploCompra')} />
        </CampoForm>
        <CampoForm label="Chega em (dias)" error={erros.prazoEntregaDias}>
          <CampoTexto {...numero('prazoEntregaDias')} />
        </CampoForm>
      </GradeDoFormulario>
      <GradeDoFormulario>
        {fornecedores.length > 0 && (
          <CampoForm label="Fornecedor de sempre">
            <Selecao
              buscar
              value={form.fornecedorId}
              vazio="Sem cadastro"
              opcoes={fornecedores.filter(({ id, ativo }) => ativo !== false || id === form.fornecedorId)}
              aoEscolher={fornecedorId =>
                trocar({
                  fornecedorId,
                  fornecedorNome: fornecedores.find(({ id }) => id === fornecedorId)?.nome ?? '',
                })
              }
            />
          </CampoForm>
        )}
        {!form.fornecedorId && (
          <CampoForm label="Nome do fornecedor">
            <CampoTexto {...texto('fornecedorNome')} />
          </CampoForm>
        )}
      </GradeDoFormulario>
    </>
  )
}
