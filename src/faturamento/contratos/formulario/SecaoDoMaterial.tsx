import { FORNECEDORES, type MaterialDoPlano, materialDoPlano, PERIODICIDADES } from '@/campo/plano/planoOperacional'
import { CampoDinheiro } from '@/data/ui/formulario/CampoDinheiro'
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { ListaRepetivel } from '@/data/ui/formulario/ListaRepetivel'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, LARGURA_ESTREITA, SecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { PropsDaSecao } from './formularioDoContrato'

function camposDoMaterial(item: MaterialDoPlano, mudar: (mudanca: Partial<MaterialDoPlano>) => void) {
  const texto = (label: string, campo: 'nome' | 'unidade' | 'observacao') => (
    <CampoForm label={label}>
      <CampoTexto value={item[campo]} aoMudar={texto => mudar({ [campo]: texto })} />
    </CampoForm>
  )
  const numero = (label: string, campo: 'quantidade' | 'estoqueMinimo') => (
    <CampoForm label={label}>
      <CampoTexto
        type="number"
        min={0}
        value={item[campo] ?? ''}
        aoMudar={texto => mudar({ [campo]: texto ? Math.max(0, Number(texto)) : null })}
      />
    </CampoForm>
  )
  const escolha = (label: string, campo: 'periodicidade' | 'fornece', opcoes: Record<string, string>) => (
    <CampoForm label={label}>
      <Selecao value={item[campo]} aoEscolher={valor => mudar({ [campo]: valor })} opcoes={opcoes} />
    </CampoForm>
  )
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

export const SecaoDoMaterial = ({ form: { plano, materialTetoCentavos }, mudar }: PropsDaSecao) => (
  <SecaoDoFormulario id="material" titulo="Material">
    <LinhaDeMarcar
      checked={!!plano.materialAplica}
      onChange={materialAplica => mudar({ plano: { ...plano, materialAplica } })}
    >
      O contrato aplica material
    </LinhaDeMarcar>
    {plano.materialAplica && (
      <>
        <GradeDoFormulario>
          <CampoForm label="Teto do material">
            <CampoDinheiro
              valueCents={materialTetoCentavos}
              onChangeCents={teto => mudar({ materialTetoCentavos: teto })}
            />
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
