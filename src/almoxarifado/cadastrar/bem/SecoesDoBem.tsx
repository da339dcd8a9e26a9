/*
 * Draws four form sections for a piece of equipment: what it is, how it is identified, where it
 * enters, and its purchase and warranty. The sections hold no state: values come down in `form`,
 * and edits go up through `trocar` as a partial object, which the caller has to merge into the
 * rest. Specifications and the label checkbox have callbacks of their own. The section ids `oque`,
 * `lugar` and `compra` are the same strings that the pending checks give as `etapa`, so they have
 * to change together.
 */
import type { ReactNode } from 'react'
import { postosAtivos } from '@/cadastro/organizacao/situacaoDoPosto'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import type { ErrosPorCampo } from '@/data/ui/formulario/errosPorCampo'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { BuscaComSugestoes } from '@/data/ui/listas/BuscaComSugestoes'
import { rotulosDaCriticidade, rotulosDaPropriedade } from '../../bens/vocabulario'
import type { useLugaresDoAlmox } from '../../dados/useLugaresDoAlmox'
import { CampoQuantidade } from '../../itens/CampoQuantidade'
import type { TipoDeBem } from '../../tipos'
import { CamposDoTipo } from './CamposDoTipo'
import { type CampoPendente, type Especificacoes, type FormularioDoBem, MAIS_BENS_POR_VEZ } from './formularioDoBem'
import type { TiposDeBem } from './useTiposDeBem'

/**
 * Adds to the saved form what lives just while editing. `textoSeries` is the raw text of the
 * batch, line breaks included, and is not parsed here.
 */
interface BemEmEdicao extends FormularioDoBem {
  especificacoes: Especificacoes
  quantidade: number
  textoSeries: string
}

/**
 * `trocar` receives the changed fields alone, so a receiver that replaced the form instead of
 * merging would lose the others.
 */
interface PropsDaSecao {
  form: BemEmEdicao
  trocar: (mudanca: Partial<BemEmEdicao>) => void
  erros: ErrosPorCampo<CampoPendente>
}

/**
 * Taken from the hook's return type, so the lists here follow the hook without a second
 * declaration. The import is type-only and runs nothing.
 */
type Lugares = ReturnType<typeof useLugaresDoAlmox>

/**
 * Keeps the keys whose type accepts any string. The test runs from `string` to the field on
 * purpose: the opposite direction would also let in unions of fixed words, and free typing could
 * then store a word outside the union. A numeric field such as `preventivaCadaDias` becomes
 * `never` and drops out.
 */
type CampoDeTexto = {
  [C in keyof FormularioDoBem]: string extends FormularioDoBem[C] ? C : never
}[keyof FormularioDoBem]

/**
 * Called in two steps: the first binds the section's props, the second returns the props to spread
 * on one text input. `texto('marca')` gives the current brand, a limit of 120 characters and a
 * handler that changes `marca`; `texto('observacoes', 1000)` raises the limit.
 */
const ligarTextos =
  ({ form, trocar }: PropsDaSecao) =>
  (campo: CampoDeTexto, maxLength = 120) => ({
    value: form[campo],
    maxLength,
    autoComplete: 'off',
    // TypeScript checks a computed key loosely, so it is `CampoDeTexto` that keeps text from
    // landing in a numeric field.
    aoMudar: (novo: string) => trocar({ [campo]: novo }),
  })

interface PropsDoQueE extends PropsDaSecao, Pick<TiposDeBem, 'nomes' | 'camposExtras'> {
  novo: boolean
  tipo: TipoDeBem | null
  clientes: Lugares['clientes']
  /**
   * Separate from `trocar` because the specifications are a nested map: a partial of the form
   * would have to carry the whole map to change one key.
   */
  aoMudarEspecificacao: (chave: string, valor: string) => void
}

/**
 * The type is free text with suggestions, so a name outside `nomes` is also kept. Clearing the
 * quantity stores 0, not null, which keeps the field numeric. The maintenance interval uses 0 for
 * "none": 0 is shown as blank, and blank is written back as 0, which `camposDoAtivo` later turns
 * into null.
 */
export function OQueE(props: PropsDoQueE) {
  const { form, trocar, erros, novo, nomes, tipo, camposExtras, clientes, aoMudarEspecificacao } = props
  const texto = ligarTextos(props)
  // Choosing another owner hides the client or lessor field but does not empty it. A client picked
  // before switching to `locado` stays in the form, and `camposDoAtivo` drops it when the record
  // is built. Going back to `cliente` therefore shows the earlier choice again.
  return (
    <SecaoDoFormulario id="oque" titulo="O que é">
      <GradeDoFormulario>
        <CampoForm label="Tipo" required error={erros.categoria}>
          <BuscaComSugestoes
            rotulo="Tipo"
            placeholder="Rádio HT, câmera, enceradeira…"
            classeDoCampo="campo"
            valor={form.categoria}
            aoMudar={escrita => trocar({ categoria: escrita })}
            itens={nomes.map(nome => ({ id: nome, nome }))}
          />
        </CampoForm>
        {novo && (
          <CampoForm label="Quantos iguais" error={erros.quantidade} hint="Cada um ganha o seu número.">
            <CampoQuantidade
              valor={form.quantidade}
              max={MAIS_BENS_POR_VEZ}
              aoMudar={quantos => trocar({ quantidade: quantos ?? 0 })}
            />
          </CampoForm>
        )}
        <CampoForm label="Marca">
          <CampoTexto {...texto('marca')} />
        </CampoForm>
        <CampoForm label="Modelo">
          <CampoTexto {...texto('modelo')} />
        </CampoForm>
      </GradeDoFormulario>
      <CamposDoTipo tipo={tipo} extras={camposExtras} valores={form.especificacoes} aoMudar={aoMudarEspecificacao} />
      <GradeDoFormulario>
        <CampoForm label="De quem é">
          <Selecao
            value={form.propriedade}
            opcoes={rotulosDaPropriedade}
            aoEscolher={propriedade => trocar({ propriedade })}
          />
        </CampoForm>
        {form.propriedade === 'cliente' && (
          <CampoForm label="Cliente dono">
            <Selecao
              buscar
              ordenar
              value={form.clienteProprietarioId}
              vazio="Escolha…"
              opcoes={clientes.map(({ id, nome }) => ({ id, nome: nome ?? id }))}
              aoEscolher={clienteProprietarioId => trocar({ clienteProprietarioId })}
            />
          </CampoForm>
        )}
        {form.propriedade === 'locado' && (
          <CampoForm label="Locador">
            <CampoTexto {...texto('locador')} />
          </CampoForm>
        )}
        <CampoForm label="Importância">
          <Selecao
            value={form.criticidade}
            opcoes={rotulosDaCriticidade}
            aoEscolher={criticidade => trocar({ criticidade })}
          />
        </CampoForm>
        <CampoForm label="Preventiva a cada (dias)" hint="Em branco, não avisa.">
          <CampoQuantidade
            valor={form.preventivaCadaDias || null}
            max={3650}
            aoMudar={dias => trocar({ preventivaCadaDias: dias ?? 0 })}
          />
        </CampoForm>
      </GradeDoFormulario>
    </SecaoDoFormulario>
  )
}

interface PropsDaIdentificacao extends PropsDaSecao {
  /** Quantas já se escreveram. */
  series: number
  /**
   * Adds the phone number and carrier fields, whatever the quantity is.
   */
  ehLinha: boolean
  /**
   * Rendered at the top of the section, before the serial numbers.
   */
  children: ReactNode
}

/**
 * The quantity decides the layout. Above 1, a text box takes one serial per line; at 1, or at 0
 * after the quantity is cleared, the single serial, IMEI and old tag fields appear.
 */
export function Identificacao(props: PropsDaIdentificacao) {
  // The count comes from the caller because the text is not split here. With 2 serials written for
  // 3 units the hint starts with "2 de 3", and fewer serials than units is allowed.
  const { form, trocar, erros, series, ehLinha, children } = props
  const texto = ligarTextos(props)
  // Values typed in the single fields remain in the form when the quantity rises above 1 and hides
  // them. `cadastrarBens` then blanks the IMEI and old tag and takes the serials from the list, so
  // no unit of a batch inherits them. `inputMode` just suggests a keyboard; it does not reject
  // letters.
  return (
    <SecaoDoFormulario id="identificacao" titulo="Identificação">
      {children}
      {form.quantidade > 1 ? (
        <CampoForm
          label="Séries, uma por linha"
          error={erros.series}
          hint={`${series} de ${form.quantidade}. Os que ficarem sem série podem recebê-la depois.`}
        >
          <CaixaDeTexto
            rows={6}
            value={form.textoSeries}
            autoComplete="off"
            aoMudar={textoSeries => trocar({ textoSeries })}
          />
        </CampoForm>
      ) : (
        <GradeDoFormulario>
          <CampoForm label="Número de série">
            <CampoTexto {...texto('serie')} />
          </CampoForm>
          <CampoForm label="IMEI">
            <CampoTexto {...texto('imei', 40)} inputMode="numeric" />
          </CampoForm>
          <CampoForm label="Plaqueta antiga">
            <CampoTexto {...texto('codigoAntigo', 60)} />
          </CampoForm>
        </GradeDoFormulario>
      )}
      {ehLinha && (
        <GradeDoFormulario>
          <CampoForm label="Número da linha">
            <CampoTexto {...texto('numeroLinha', 30)} inputMode="tel" />
          </CampoForm>
          <CampoForm label="Operadora">
            <CampoTexto {...texto('operadora', 60)} />
          </CampoForm>
        </GradeDoFormulario>
      )}
      <GradeDoFormulario>
        <CampoForm label="Lugar exato" hint="A sala, o andar ou o armário.">
          <CampoTexto {...texto('localDetalhado')} />
        </CampoForm>
        <CampoForm label="Observações" className={CAMPO_INTEIRO}>
          <CaixaDeTexto rows={2} {...texto('observacoes', 1000)} />
        </CampoForm>
      </GradeDoFormulario>
    </SecaoDoFormulario>
  )
}

interface PropsDeOndeEntra extends PropsDaSecao {
  postos: Lugares['postos']
  /**
   * Kept outside the form because it concerns what happens after saving, not the equipment's data.
   */
  imprimirEtiquetas: boolean
  aoImprimir: (sim: boolean) => void
}

/**
 * The post selector exists just while `destinoTipo` is `posto`, and leaving it unchosen then is a
 * pending item of the `lugar` step. Returning to the warehouse hides the selector without clearing
 * `destinoId`, so code reading the destination must look at `destinoTipo` first.
 */
export const OndeEntra = ({ form, trocar, erros, postos, imprimirEtiquetas, aoImprimir }: PropsDeOndeEntra) => (
  <SecaoDoFormulario
    id="lugar"
    titulo="Onde entra"
    descricao="Daqui em diante, cada mudança de lugar fica na história dele."
  >
    <GradeDoFormulario>
      <CampoForm label="Lugar">
        <Selecao
          value={form.destinoTipo}
          opcoes={{ almoxarifado: 'No almoxarifado', posto: 'Já está num posto' }}
          aoEscolher={destinoTipo => trocar({ destinoTipo })}
        />
      </CampoForm>
      {form.destinoTipo === 'posto' && (
        <CampoForm label="Posto" required error={erros.destinoId}>
          <Selecao
            buscar
            ordenar
            value={form.destinoId}
            vazio="Escolha…"
            opcoes={postosAtivos(postos, form.destinoId)}
            aoEscolher={destinoId => trocar({ destinoId })}
          />
        </CampoForm>
      )}
    </GradeDoFormulario>
    <LinhaDeMarcar checked={imprimirEtiquetas} aoMudar={aoImprimir}>
      Imprimir {form.quantidade > 1 ? 'as etiquetas' : 'a etiqueta'} depois de cadastrar
    </LinhaDeMarcar>
  </SecaoDoFormulario>
)

/**
 * Money travels in whole cents. In a batch the value is per unit: `cadastrarBens` copies the same
 * data to every unit, so 3 units at 10000 cents are stored with 10000 each, not a third. Of the
 * dates here, just the purchase date displays an error; today is accepted and tomorrow is not.
 */
export function CompraEGarantia(props: PropsDaSecao) {
  const { form, trocar, erros } = props
  const texto = ligarTextos(props)
  return (
    <SecaoDoFormulario id="compra" titulo="Compra e garantia">
      <GradeDoFormulario minimo={LARGURA_ESTREITA}>
        <CampoForm label="Data da compra" error={erros.dataAquisicao}>
          <CampoData value={form.dataAquisicao} aoMudar={dataAquisicao => trocar({ dataAquisicao })} />
        </CampoForm>
        <CampoForm label={form.quantidade > 1 ? 'Valor de cada um' : 'Valor'}>
          <CampoDinheiro valueCents={form.valorCentavos} aoMudar={valorCentavos => trocar({ valorCentavos })} />
        </CampoForm>
        <CampoForm label="Nota fiscal">
          <CampoTexto {...texto('notaFiscal', 60)} />
        </CampoForm>
        <CampoForm label="Fornecedor">
          <CampoTexto {...texto('fornecedor')} />
        </CampoForm>
        <CampoForm label="Garantia até">
          <CampoData value={form.garantiaAte} aoMudar={garantiaAte => trocar({ garantiaAte })} />
        </CampoForm>
        <CampoForm label="Seguradora">
          <CampoTexto {...texto('seguradora')} />
        </CampoForm>
        <CampoForm label="Apólice">
          <CampoTexto {...texto('apolice', 60)} />
        </CampoForm>
        <CampoForm label="Seguro até">
          <CampoData value={form.seguroAte} aoMudar={seguroAte => trocar({ seguroAte })} />
        </CampoForm>
        <CampoForm label="Valor segurado">
          <CampoDinheiro
            valueCents={form.seguroValorCentavos}
            aoMudar={seguroValorCentavos => trocar({ seguroValorCentavos })}
          />
        </CampoForm>
      </GradeDoFormulario>
    </SecaoDoFormulario>
  )
}
