/*
 * Draws the cards where a post's benefit exceptions are edited: one for a voucher worth more than
 * the convention pays, one for a benefit profile tied to a job function. Both hand their row to a
 * shared card that edits the reason, the period and the contract reference. Rows are controlled:
 * edits leave through `mudar`, come back as a new `linha`, and the status under the fields is
 * worked out again on that render.
 */
import type { ReactNode } from 'react'
import { linhasDoPerfilDoPosto } from '@/beneficios/perfis/perfilDoPosto'
import { escolherPolitica } from '@/beneficios/politica/escolha'
import type { LinhaDePerfilDoPosto, RegraBeneficio, ValorAcimaDaConvencao } from '@/beneficios/tipos'
import { NOMES_DAS_CATEGORIAS } from '@/cadastro/cargos/categorias'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { localDoPosto } from '@/data/calendario/calendarioDoPosto'
import { hoje } from '@/data/calendario/fuso'
import { juntarClasses } from '@/data/texto/basico'
import { formatarCentavos } from '@/data/texto/dinheiro'
import { AvisoEmLinha } from '@/data/ui/avisos/Aviso'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { BotaoRemover, CartaoDeLinha } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO, GradeDoFormulario } from '@/data/ui/formulario/secoes'
import { CATEGORIAS_DO_POSTO, type CategoriaDoPosto } from './convencoesDoPosto'
import { type FormularioDoPosto, lugarDoPosto } from './formularioDoPosto'

/**
 * `mudar` receives just the fields that changed, so the owner of the row has to merge them into
 * it; nothing is kept here between renders.
 */
export interface PropsDaLinha<L> {
  linha: L
  mudar: (mudanca: Partial<L>) => void
  tirar: () => void
}

/**
 * The fields both kinds of row have in common. A `mudar` that takes changes to a whole row also
 * takes changes to these four, which is why either card can pass its own straight through.
 */
type Vigencia = Pick<ValorAcimaDaConvencao, 'motivo' | 'vigenteDe' | 'vigenteAte' | 'referencia'>

interface PropsDoCartao extends PropsDaLinha<Vigencia> {
  titulo: string
  exemplo: string
  situacao?: ReactNode
  children: ReactNode
}

/**
 * An emptied end date is stored as null, not as an empty string, because null is what means "no
 * end". The start date goes through as the field gives it, and `situacao` sits below the grid,
 * outside the fields.
 */
const LinhaComVigencia = ({ linha, mudar, tirar, titulo, exemplo, situacao, children }: PropsDoCartao) => (
  <CartaoDeLinha titulo={titulo} acoes={<BotaoRemover rotulo="Tirar" title="Tirar" onClick={tirar} />}>
    <GradeDoFormulario minimo="11.5rem">
      {children}
      <CampoForm label="Por quê">
        <Selecao
          value={linha.motivo}
          aoEscolher={motivo => mudar({ motivo })}
          opcoes={{ contrato: 'Exigência do contrato', liberalidade: 'Liberalidade da empresa' }}
        />
      </CampoForm>
      <CampoForm label="Desde">
        <CampoData value={linha.vigenteDe} aoMudar={vigenteDe => mudar({ vigenteDe })} />
      </CampoForm>
      <CampoForm label="Até (vazio = sem fim)">
        <CampoData value={linha.vigenteAte} aoMudar={dia => mudar({ vigenteAte: dia || null })} />
      </CampoForm>
      <CampoForm label="Contrato / cláusula do tomador" className={CAMPO_INTEIRO}>
        <CampoTexto
          placeholder={exemplo}
          value={linha.referencia ?? ''}
          aoMudar={referencia => mudar({ referencia })}
        />
      </CampoForm>
    </GradeDoFormulario>
    {situacao}
  </CartaoDeLinha>
)

const UNIDADES = { plantao: 'plantão', mes: 'mês', dia: 'dia' }

/**
 * The missing rule has to be tested first, since the other two texts need its value. The note
 * about a higher optional value appears just when the rule carries that clause.
 */
function textoDaConvencao(regra: RegraBeneficio | undefined, naoPassa: boolean): string {
  if (!regra) return 'Nenhuma convenção deste vale vale aqui hoje.'
  const valor = formatarCentavos(regra.valorCentavos)
  if (naoPassa) return `Não passa da convenção (${valor}) — não vale: a convenção é o mínimo.`
  return `Convenção: ${valor}${regra.valorMaiorClausula ? ` (valor maior facultado: ${regra.valorMaiorClausula})` : ''}`
}

interface PropsDoVale extends PropsDaLinha<ValorAcimaDaConvencao> {
  posto: FormularioDoPosto
  config: ParametrosDoDp
  empresaId: string
}

export function LinhaDoVale({ posto, config, empresaId, ...daLinha }: PropsDoVale) {
  const { linha, mudar } = daLinha
  // The policy follows the row's category, so changing the category compares the value with
  // another convention. It is the one in force today, even when the row starts on another date.
  const { politica } = escolherPolitica({
    politicas: config.politicasBeneficio ?? [],
    categoria: linha.categoria,
    local: localDoPosto(lugarDoPosto(posto), config),
    empresaId,
    data: hoje(),
    escolhidaConvencaoId: posto.convencoes[linha.categoria],
  })
  const regra = politica?.alimentacao?.find(({ tipo }) => tipo === linha.tipo)
  // Equal to the convention already fails, because the row must exceed it: against a rule of 2500
  // cents, 2500 is flagged and 2501 is not. Zero is left unflagged, as nothing has been typed yet.
  const naoPassa = !!regra && linha.valorCentavos > 0 && linha.valorCentavos <= regra.valorCentavos
  return (
    <LinhaComVigencia
      {...daLinha}
      titulo={`${linha.tipo} · ${NOMES_DAS_CATEGORIAS[linha.categoria]}`}
      exemplo="Ex.: contrato 12/2026, cláusula 9ª"
      situacao={
        <p className={juntarClasses('text-sm', naoPassa ? 'text-red-700' : 'text-slate-600')}>
          {textoDaConvencao(regra, naoPassa)}
        </p>
      }
    >
      <CampoForm label="Categoria">
        <Selecao
          value={linha.categoria}
          aoEscolher={categoria => mudar({ categoria: categoria as CategoriaDoPosto })}
          opcoes={CATEGORIAS_DO_POSTO.map(categoria => ({ id: categoria, nome: NOMES_DAS_CATEGORIAS[categoria] }))}
        />
      </CampoForm>
      <CampoForm label="Vale">
        <Selecao value={linha.tipo} aoEscolher={tipo => mudar({ tipo: tipo as 'VR' | 'VA' })} opcoes={['VR', 'VA']} />
      </CampoForm>
      <CampoForm label={`Valor de um vale${regra ? ` (${UNIDADES[regra.unidade]})` : ''}`}>
        <CampoDinheiro
          valueCents={linha.valorCentavos}
          error={naoPassa}
          aoMudar={valorCentavos => mudar({ valorCentavos })}
        />
      </CampoForm>
    </LinhaComVigencia>
  )
}

/**
 * An archived profile stays in the options only while this row uses it, marked as archived;
 * otherwise the field would lose the name of its current choice.
 */
export function LinhaDoPerfil({ config, ...daLinha }: PropsDaLinha<LinhaDePerfilDoPosto> & { config: ParametrosDoDp }) {
  const { linha, mudar } = daLinha
  // The row's own function joins the list even if no registered job has that name any more, so it
  // can still be shown. The set drops repeats and the filter drops the empty name.
  const funcoes = new Set([...config.cargos.map(({ nome }) => nome), linha.funcao ?? ''].filter(Boolean))
  const avisos: string[] = []
  // Called for the warnings it pushes into `avisos`; its result is ignored. Passing this row alone
  // keeps other rows' warnings out of the card.
  linhasDoPerfilDoPosto([linha], avisos, config.perfis)
  return (
    <LinhaComVigencia
      {...daLinha}
      titulo={linha.funcao || 'Todas as funções'}
      exemplo="Ex.: aditivo 3"
      situacao={avisos[0] && <AvisoEmLinha>{avisos[0]}</AvisoEmLinha>}
    >
      <CampoForm label="Função">
        <Selecao
          value={linha.funcao ?? ''}
          aoEscolher={funcao => mudar({ funcao: funcao || null })}
          vazio="Todas as funções"
          opcoes={[...funcoes]}
        />
      </CampoForm>
      <CampoForm label="Perfil" className="sm:col-span-2">
        <Selecao
          value={linha.perfilId}
          error={!linha.perfilId}
          aoEscolher={perfilId => mudar({ perfilId })}
          vazio="Escolha o perfil"
          opcoes={config.perfis
            .filter(({ id, arquivado }) => !arquivado || id === linha.perfilId)
            .map(({ id, nome, arquivado }) => ({
              id,
              nome: `${nome || 'Sem nome'}${arquivado ? ' (arquivado)' : ''}`,
            }))}
        />
      </CampoForm>
    </LinhaComVigencia>
  )
}
