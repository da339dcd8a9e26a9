/*
 * Asks whether the contract includes material and, only on a yes, edits the spending ceiling and
 * the list of items. The answer and the list live inside plano, so changing either sends up a copy
 * of the plan; the ceiling is a field of the form itself and goes up alone.
 */
import { camposDoItem } from '@/campo/plano/campos'
import { FORNECEDORES, type MaterialDoPlano, materialDoPlano, PERIODICIDADES } from '@/campo/plano/planoOperacional'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { PropsDaSecao } from './formularioDoContrato'

/**
 * Draws the fields of one item for ListaRepetivel. camposDoItem ties its helpers to this item and
 * its mudar, so each call needs only a label and a key, plus the options for a choice.
 */
function camposDoMaterial(item: MaterialDoPlano, mudar: (mudanca: Partial<MaterialDoPlano>) => void) {
  const { texto, numero, escolha } = camposDoItem(item, mudar)
  return (
    <>
      {texto('Material', 'nome')}
      {numero('Quantidade', 'quantidade')}
      {texto('Unidade', 'unidade')}
      {escolha('Reposição', 'periodicidade', PERIODICIDADES)}
      {escolha('Quem fornece', 'fornece', FORNECEDORES)}
      {numero('Estoque mínimo', 'estoqueMinimo')}
      {texto('Observação', 'observacao')}
    </>
  )
}

/**
 * materialAplica has three states: null is the blank option, true is 'sim' and false is 'nao'. On
 * the way back, '' becomes null, so an unanswered question stays distinct from a no. Both hide the
 * ceiling and the list, but changing the answer keeps the items in the plan.
 */
export const SecaoDoMaterial = ({ form: { plano, materialTetoCentavos }, mudar }: PropsDaSecao) => (
  <SecaoDoFormulario id="material" titulo="Material">
    <CampoForm label="O contrato aplica material?" className="sm:max-w-56">
      <Selecao
        value={plano.materialAplica === null ? '' : plano.materialAplica ? 'sim' : 'nao'}
        aoEscolher={diz => mudar({ plano: { ...plano, materialAplica: diz ? diz === 'sim' : null } })}
        vazio="Ainda não se disse"
        opcoes={{ sim: 'Sim', nao: 'Não' }}
      />
    </CampoForm>
    {plano.materialAplica && (
      <>
        <GradeDoFormulario>
          <CampoForm label="Teto do material">
            <CampoDinheiro valueCents={materialTetoCentavos} aoMudar={teto => mudar({ materialTetoCentavos: teto })} />
          </CampoForm>
        </GradeDoFormulario>
        <ListaRepetivel
          itens={plano.material}
          mudar={material => mudar({ plano: { ...plano, material } })}
          novo={materialDoPlano}
          rotuloDeAdicionar="Adicionar material"
          vazio="Nenhum material na lista."
          campos={camposDoMaterial}
          minimo={LARGURA_ESTREITA}
          titulo={({ nome }, posicao) => nome || `Material ${posicao}`}
        />
      </>
    )}
  </SecaoDoFormulario>
)
