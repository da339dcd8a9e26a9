/*
 * Edits the stability guarantees of a version, with one card per guarantee. The type of a
 * guarantee decides which number fields its card shows, and 'outra' gets a free description in
 * their place. The list belongs to the caller, so edits, removals and additions go up as a new
 * array.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoAdicionar, BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { GarantiaDaConvencao, TipoDeGarantia } from '../../instrumentos'
import { ROTULOS_DAS_GARANTIAS } from '../../regua/garantias'
import { CampoDeEscolha, CampoDeNumero } from '../pecas'
import { idLivre } from './edicao'

/**
 * The keys are also the property names read from and written to the guarantee.
 */
const NUMEROS = {
  dias: 'Dias depois da volta',
  afastamentoMinimoDias: 'Afastamento mínimo (dias)',
  meses: 'Meses antes da aposentadoria',
  anosDeEmpresaMinimo: 'Anos mínimos de empresa',
}

/**
 * Being a Record over TipoDeGarantia, it fails to compile until a new type declares its fields,
 * even if the list is empty.
 */
const NUMEROS_DO_TIPO: Record<TipoDeGarantia, (keyof typeof NUMEROS)[]> = {
  'pos-afastamento': ['dias', 'afastamentoMinimoDias'],
  'pos-ferias': ['dias'],
  'pre-aposentadoria': ['meses', 'anosDeEmpresaMinimo'],
  outra: [],
}

/**
 * Changing the type rebuilds the guarantee from id, type and clause alone, so a number such as
 * dias does not linger unseen under a type that lacks it. The comparison with the current type
 * matters: choosing the same one again would otherwise wipe the numbers.
 */
function CamposDaGarantia({
  garantia,
  aoMudar,
}: {
  garantia: GarantiaDaConvencao
  aoMudar: (garantia: GarantiaDaConvencao) => void
}) {
  const { id, tipo, clausula = null } = garantia
  // Having the type in the key gives 'pos-afastamento.dias' and 'pos-ferias.dias' different
  // identities, so the number field is remounted when the type changes.
  return (
    <GradeDoFormulario>
      <CampoDeEscolha
        label="Garantia"
        valor={tipo}
        opcoes={ROTULOS_DAS_GARANTIAS}
        aoMudar={novo => novo !== tipo && aoMudar({ id, tipo: novo as TipoDeGarantia, clausula })}
      />
      <CampoForm label="Cláusula">
        <CampoTexto
          placeholder="cl. 32ª"
          value={clausula ?? ''}
          aoMudar={clausula => aoMudar({ ...garantia, clausula: clausula || null })}
        />
      </CampoForm>
      {NUMEROS_DO_TIPO[tipo].map(campo => (
        <CampoDeNumero
          inteiro
          key={`${tipo}.${campo}`}
          label={NUMEROS[campo]}
          valor={garantia[campo]}
          aoMudar={valor => aoMudar({ ...garantia, [campo]: valor })}
        />
      ))}
      {tipo === 'outra' && (
        <CampoForm label="O que a cláusula garante">
          <CampoTexto
            value={garantia.descricao ?? ''}
            aoMudar={descricao => aoMudar({ ...garantia, descricao: descricao || null })}
          />
        </CampoForm>
      )}
    </GradeDoFormulario>
  )
}

interface Props {
  garantias: GarantiaDaConvencao[]
  /**
   * Governs the add and remove buttons; the fields do not consult it and rely on the disabled
   * fieldset around them in the form.
   */
  podeEditar: boolean
  aoMudar: (garantias: GarantiaDaConvencao[]) => void
}

/**
 * with and toSpliced return copies, leaving the received array intact. Position i picks the item
 * to change, while the id serves as React key, hence idLivre for new items.
 */
export const Estabilidades = ({ garantias, podeEditar, aoMudar }: Props) => (
  <SubsecaoDoFormulario titulo="Estabilidades">
    {garantias.map((garantia, i) => (
      <CartaoDeLinha
        key={garantia.id}
        titulo={ROTULOS_DAS_GARANTIAS[garantia.tipo]}
        acoes={
          podeEditar && <BotaoRemover rotulo="Remover garantia" onClick={() => aoMudar(garantias.toSpliced(i, 1))} />
        }
      >
        <CamposDaGarantia garantia={garantia} aoMudar={nova => aoMudar(garantias.with(i, nova))} />
      </CartaoDeLinha>
    ))}
    {podeEditar && (
      <BotaoAdicionar onClick={() => aoMudar([...garantias, { id: idLivre('g', garantias), tipo: 'pos-afastamento' }])}>
        Adicionar garantia
      </BotaoAdicionar>
    )}
  </SubsecaoDoFormulario>
)
