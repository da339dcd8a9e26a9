/*
 * Renders the classification fields of a cash payment: the category, and one list that offers cost
 * centres and postos together. The form state stays with the caller; each change goes up through
 * mudar as a partial update.
 */
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { SeletorDeCategoria } from '../plano/seletores'
import { useCentrosDeCusto } from '../plano/useCentrosDeCusto'

interface Classificacao {
  categoriaId: string
  postoId: string
  centroCustoId: string
}

interface Destino {
  id: string
  nome: string
  ativo?: boolean
}

/**
 * Puts the target field into each option value, as in "postoId/p1", so one list can feed two
 * fields. A destination without ativo counts as active; only an explicit false hides it.
 */
const grupo = (label: string, campo: keyof Classificacao, destinos: readonly Destino[]) => (
  <optgroup label={label}>
    {destinos
      .filter(({ ativo }) => ativo !== false)
      .map(({ id, nome }) => (
        <option key={id} value={`${campo}/${id}`}>
          {nome}
        </option>
      ))}
  </optgroup>
)

export function CamposDoPagamento({
  valor,
  erros,
  mudar,
}: {
  valor: Classificacao
  erros: ErrosPorCampo<'categoriaId'>
  mudar: (campos: Partial<Classificacao>) => void
}) {
  const { data: postos } = useCollection<Destino>('postos')
  const { paraEscolha } = useCentrosDeCusto()
  const campo = valor.postoId ? 'postoId' : 'centroCustoId'

  function escolher(destino: string) {
    const [qual, id] = destino.split('/')
    // Both fields are cleared before the chosen one is set, so at most one stays filled:
    // "postoId/p1" gives postoId "p1" and an empty centroCustoId. Estrutura carries no field name,
    // so it only clears.
    mudar({ postoId: '', centroCustoId: '', ...(qual && { [qual]: id }) })
  }

  return (
    <>
      <CampoForm label="Categoria" required error={erros.categoriaId}>
        <SeletorDeCategoria value={valor.categoriaId} aoMudar={categoriaId => mudar({ categoriaId })} />
      </CampoForm>
      <CampoForm label="Posto ou centro de custo">
        <Selecao value={valor[campo] && `${campo}/${valor[campo]}`} aoEscolher={escolher}>
          <option value="">Estrutura</option>
          {grupo(
            'Centros de custo',
            'centroCustoId',
            paraEscolha.map(({ id, rotulo }) => ({ id, nome: rotulo })),
          )}
          {grupo('Postos', 'postoId', postos)}
        </Selecao>
      </CampoForm>
    </>
  )
}
