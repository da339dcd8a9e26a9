/*
 * Offers the category and cost centre of an expense and explains below them where the cost will
 * land. The draft belongs to the caller: both selectors send their changes through `mudar`. The
 * note is worked out again in each render from the draft and the registries of sites, centres,
 * clients and contracts. It stays hidden while a site is chosen and some of those readings are
 * missing.
 */
import { estadoDasLeituras, oQueFaltaLer } from '@/data/leituras/estado'
import { useCollection } from '@/data/leituras/ganchos'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { NotaDoFormulario } from '@/data/ui/formulario/linhas'
import { GradeDoFormulario } from '@/data/ui/formulario/secoes'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { SeletorDeCategoria } from '../../plano/seletores'
import type { Classificacao } from '../../recorrentes/modelo'
import { SeletorDeDestino } from '../seletores'
import { useCadastrosDasDespesas } from '../useCadastrosDasDespesas'
import { destinoDoCusto } from './destinoDoCusto'

export function CamposDaClassificacao({
  form,
  mudar,
}: {
  form: Classificacao
  /**
   * Receives only what changed, for example just `categoriaId`, so the caller must merge it into
   * the draft.
   */
  mudar: (campos: Classificacao) => void
}) {
  const { postos, centros, leitura } = useCadastrosDasDespesas()
  // What remains after taking `data` out is the state of the reading, which `faltaLer` joins with
  // the others.
  const { data: clientes, ...dosClientes } = useCollection<OpcaoDeFiltro>('clientes')
  const { data: contratos, ...dosContratos } = useCollection('contratos')
  // Sem os ler, diria que o posto não existe, ou que não é de contrato nenhum.
  const faltaLer = !!form.postoId && !!oQueFaltaLer(estadoDasLeituras(leitura, dosClientes, dosContratos))
  const { atencao, texto, acao } = destinoDoCusto({ ...form, postos, clientes, contratos, centrosCusto: centros })
  return (
    <>
      <GradeDoFormulario>
        <CampoForm label="Categoria">
          <SeletorDeCategoria value={form.categoriaId} aoMudar={categoriaId => mudar({ categoriaId })} />
        </CampoForm>
        <CampoForm label="Centro de custo">
          <SeletorDeDestino destino={form} aoMudar={mudar} />
        </CampoForm>
      </GradeDoFormulario>
      {!faltaLer && (
        <NotaDoFormulario tom={atencao ? 'atencao' : 'neutro'}>
          {texto} {acao}
        </NotaDoFormulario>
      )}
    </>
  )
}
