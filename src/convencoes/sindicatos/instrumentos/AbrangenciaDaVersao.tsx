/*
 * Edits whom an agreement covers: two lists, of functions and of posts, and a sentence that spells
 * out their effect. It keeps no state of its own; each change goes up through aoMudar as a
 * complete abrangência, and the new value comes back through the props. The sentence also depends
 * on whether the rule is switched on in the config for today.
 */
import { CampoForm } from '@/data/ui/formulario/CampoForm'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { GradeDoFormulario, SubsecaoDoFormulario } from '@/data/ui/formulario/secoes'
import type { OpcaoDeFiltro } from '@/data/ui/listas/opcoes'
import { nomesDasFuncoes } from '../../cargos/explicarCategoria'
import type { Abrangencia } from '../../instrumentos'
import { regrasNaData } from '../../regua/chaves'
import type { TelaDosSindicatos } from '../useTelaDosSindicatos'

interface PropsDaLista {
  label: string
  vazia: string
  escolhidos: string[]
  opcoes: readonly OpcaoDeFiltro[]
  podeEditar: boolean
  aoMudar: (ids: string[]) => void
}

/**
 * Adding or removing hands the caller a whole new list. The select's value stays blank, so it
 * returns to 'Adicionar…' after each choice, and it offers only what is not yet chosen, which
 * prevents duplicates.
 */
function ListaDeEscolhidos({ label, vazia, escolhidos, opcoes, podeEditar, aoMudar }: PropsDaLista) {
  return (
    <CampoForm label={label}>
      <div className="flex flex-col gap-2">
        <ul aria-label={label} className="flex flex-wrap gap-1.5 text-sm">
          {!escolhidos.length && <li className="py-1 text-slate-600">{vazia}</li>}
          {escolhidos.map(id => {
            // An id that no longer has an option is shown as it is, so it can still be seen and
            // removed.
            const nome = opcoes.find(opcao => opcao.id === id)?.nome ?? id
            return (
              <li key={id} className="flex items-center rounded-md bg-slate-100 px-2 py-1">
                {nome}
                {podeEditar && (
                  <button
                    type="button"
                    aria-label={`Tirar ${nome}`}
                    className="-my-1 -mr-2 ml-0.5 size-7 shrink-0 rounded-md hover:bg-slate-200"
                    onClick={() => aoMudar(escolhidos.filter(outro => outro !== id))}
                  >
                    ×
                  </button>
                )}
              </li>
            )
          })}
        </ul>
        {podeEditar && (
          <Selecao
            buscar
            ordenar
            aria-label={`Adicionar: ${label}`}
            value=""
            aoEscolher={valor => valor && aoMudar([...escolhidos, valor])}
            vazio="Adicionar…"
            opcoes={opcoes.filter(({ id }) => !escolhidos.includes(id))}
          />
        )}
      </div>
    </CampoForm>
  )
}

/**
 * With one function Vigia and posts A and B, the switched-on text begins 'Vale só para a função
 * Vigia, nos postos A, B.' An empty list yields 0, which the filter removes.
 */
function oQueVale(funcoes: string[], postos: string[], ligada: boolean): string {
  const partes = [
    funcoes.length && `para ${funcoes.length > 1 ? 'as funções' : 'a função'} ${funcoes.join(', ')}`,
    postos.length && `${postos.length > 1 ? 'nos postos' : 'no posto'} ${postos.join(', ')}`,
  ].filter(Boolean)
  if (!partes.length) return 'Vale para toda a categoria nas empresas que assinaram.'
  // While the switch is off the lists are still editable, so the text has to warn that the
  // agreement covers the whole category for now.
  return ligada
    ? `Vale só ${partes.join(', ')}. Quem está fora segue a convenção da categoria.`
    : `Vale só ${partes.join(', ')} — ainda não vale: a abrangência dos acordos está desligada (aba Pessoas). Até ligar, o acordo vale para toda a categoria.`
}

interface Props {
  tela: TelaDosSindicatos
  abrangencia: Abrangencia | null | undefined
  aoMudar: (abrangencia: Abrangencia) => void
}

export function AbrangenciaDaVersao({ tela: { config, postos, hoje, pode }, abrangencia, aoMudar }: Props) {
  // No abrangência reads as two empty lists, meaning no restriction. Each list's handler passes
  // the other along unchanged; leaving it out would erase it. Functions are identified by name,
  // posts by id.
  const { funcoes = [], postoIds = [] } = abrangencia ?? {}
  const nomesDosPostos = postoIds.map(id => postos.get(id)?.nome ?? id)
  return (
    <SubsecaoDoFormulario
      titulo="Abrangência"
      descricao="Para quem o acordo vale dentro das empresas que o assinaram. Em branco, vale para toda a categoria."
    >
      <GradeDoFormulario>
        <ListaDeEscolhidos
          label="Só estas funções"
          vazia="Todas as funções da categoria"
          escolhidos={funcoes}
          opcoes={nomesDasFuncoes(config, funcoes).map(nome => ({ id: nome, nome }))}
          podeEditar={pode.editar}
          aoMudar={funcoes => aoMudar({ funcoes, postoIds })}
        />
        <ListaDeEscolhidos
          label="Só estes postos"
          vazia="Todos os postos"
          escolhidos={postoIds}
          opcoes={[...postos.values()]}
          podeEditar={pode.editar}
          aoMudar={postoIds => aoMudar({ funcoes, postoIds })}
        />
      </GradeDoFormulario>
      <CampoForm
        label="O que vale"
        ajuda="Um acordo coletivo pode valer só para parte da empresa — o que o texto do acordo disser. Quem fica fora segue o próximo acordo que a alcança, ou a convenção da categoria no posto. Com as duas listas, a pessoa precisa estar nas duas."
      >
        <p className="text-sm text-slate-700">
          {oQueVale(funcoes, nomesDosPostos, regrasNaData(config, hoje).valeAbrangencia)}
        </p>
      </CampoForm>
    </SubsecaoDoFormulario>
  )
}
