/*
 * Edits a posto's benefits: meals served by the client, vales above the agreement, suggested
 * profiles and the deduction set by the client's contract. Both lists live in the form. editaveis
 * turns an array into row props whose callbacks build a new array, and trocarVales or trocarPerfis
 * sends that whole array to mudar.
 */
import { novoId } from '@nuvem/comum/caminhos'
import type { ParametrosDoDp } from '@/cadastro/parametros'
import { hoje } from '@/data/calendario/fuso'
import { BotaoAdicionar, LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { SecaoDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import { DescontoPeloContrato } from './DescontoPeloContrato'
import type { PropsDaSecao } from './formularioDoPosto'
import { LinhaDoPerfil, LinhaDoVale, type PropsDaLinha } from './linhasDeBeneficio'

/**
 * The comma in <L,> is needed in a .tsx file, where a bare <L> would be parsed as a JSX tag.
 */
const editaveis = <L,>(linhas: L[], trocar: (linhas: L[]) => void): PropsDaLinha<L>[] =>
  linhas.map((linha, i) => ({
    linha,
    // with returns a copy, so the form's array isn't mutated. Each callback holds the array and
    // index of its own render: two calls before the next render start from the same list and the
    // later one wins, so a row changing two fields must send both in one mudanca.
    mudar: mudanca => trocar(linhas.with(i, { ...linha, ...mudanca })),
    // For rows A, B and C, calling this on index 1 sends A and C, also as a new array.
    tirar: () => trocar(linhas.toSpliced(i, 1)),
  }))

/**
 * A function, so that each added row gets its own id and the current day. The id is also the row's
 * React key; rows without one fall back to their index. The const assertion keeps motivo a literal
 * type instead of a plain string.
 */
const linhaNova = () => ({
  id: novoId(),
  motivo: 'contrato' as const,
  vigenteDe: hoje(),
  vigenteAte: null,
  referencia: '',
})

interface Props extends PropsDaSecao {
  config: ParametrosDoDp
  /** A que cumpre o contrato do posto: um acordo dela vale mais que a convenção. */
  empresaId: string
}

/**
 * Unticking the meal box hides the question under it, but the change sent carries only
 * refeitorioDoTomador; the answer to the hidden question isn't cleared here.
 */
export function SecaoDosBeneficios({ form, erros, mudar, config, empresaId }: Props) {
  const { valeAcimaDaConvencao: vales, perfisDeBeneficio: perfis } = form
  const trocarVales = (valeAcimaDaConvencao: typeof vales) => mudar({ valeAcimaDaConvencao })
  const trocarPerfis = (perfisDeBeneficio: typeof perfis) => mudar({ perfisDeBeneficio })
  return (
    <SecaoDoFormulario id="beneficios" titulo="Benefícios">
      <div>
        <LinhaDeMarcar
          checked={form.refeitorioDoTomador}
          aoMudar={refeitorioDoTomador => mudar({ refeitorioDoTomador })}
        >
          O cliente serve refeição no posto
        </LinhaDeMarcar>
        {form.refeitorioDoTomador && (
          <LinhaDeMarcar
            checked={form.valeMesmoComRefeitorio}
            aoMudar={valeMesmoComRefeitorio => mudar({ valeMesmoComRefeitorio })}
          >
            A empresa dá o vale-refeição mesmo assim
          </LinhaDeMarcar>
        )}
      </div>
      <SubsecaoDoFormulario titulo="Vale acima da convenção">
        {editaveis(vales, trocarVales).map((props, i) => (
          <LinhaDoVale key={props.linha.id ?? i} {...props} posto={form} config={config} empresaId={empresaId} />
        ))}
        <BotaoAdicionar
          onClick={() =>
            trocarVales([...vales, { ...linhaNova(), categoria: 'vigilancia', tipo: 'VR', valorCentavos: 0 }])
          }
        >
          Valor acima da convenção
        </BotaoAdicionar>
      </SubsecaoDoFormulario>
      <SubsecaoDoFormulario titulo="Perfil de benefício" descricao="É sugerido na ficha de quem trabalha aqui.">
        {editaveis(perfis, trocarPerfis).map((props, i) => (
          <LinhaDoPerfil key={props.linha.id ?? i} {...props} config={config} />
        ))}
        <BotaoAdicionar onClick={() => trocarPerfis([...perfis, { ...linhaNova(), funcao: null, perfilId: '' }])}>
          Perfil para este posto
        </BotaoAdicionar>
      </SubsecaoDoFormulario>
      <SubsecaoDoFormulario
        titulo="Desconto do vale nas ausências"
        descricao="Só quando o contrato com o cliente manda diferente da convenção."
      >
        <DescontoPeloContrato
          regra={form.descontoDoDiaPeloContrato}
          erro={erros.descontoDoDiaPeloContrato}
          mudar={descontoDoDiaPeloContrato => mudar({ descontoDoDiaPeloContrato })}
        />
      </SubsecaoDoFormulario>
    </SecaoDoFormulario>
  )
}
