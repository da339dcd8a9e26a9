/*
 * Draws one field of a question, choosing the control by the field's type and wrapping it in a
 * frame with label, hint and error. Values go in and out as strings, and the parent owns them:
 * aoMudar reports each change and aoSair reports that the person has finished with the field.
 * Choices call both at once, while typed fields depend on the blur caught by the outer div. Fields
 * that cite another answer take their options from OQueSeEscolhe, which also feeds nomesParaCitar.
 */
import { type ComponentProps, type ReactNode, useId } from 'react'
import { UFS } from '@/data/endereco/ufs'
import { compararTexto } from '@/data/texto/basico'
import { CampoData } from '@/data/ui/formulario/CampoData'
import { CampoForm, comoCampo, GrupoForm } from '@/data/ui/formulario/CampoForm'
import { CampoHora } from '@/data/ui/formulario/CampoHora'
import { CaixaDeTexto, CampoTexto } from '@/data/ui/formulario/CampoTexto'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CAMPO_INTEIRO } from '@/data/ui/formulario/secoes'
import type { EmpresaDoGrupo } from '../empresasDoGrupo'
import { EMPRESAS_DO_GRUPO } from '../perguntas/daEmpresa'
import type { CampoDaPergunta, TipoDeCampo } from '../tipos'
import { MAXIMO_DO_TEXTO, MAXIMO_DO_TEXTO_LONGO } from '../valoresDosCampos'
import type { ListasParaEscolher } from './contrato'

/** De onde se escolhem os campos que citam outra resposta. */
export interface OQueSeEscolhe {
  empresas: readonly EmpresaDoGrupo[]
  listas: ListasParaEscolher
}

/** O nome de cada item que se pode citar, pela pergunta dele; de uma lista que esta pessoa não vê, nada se sabe. */
export function nomesParaCitar({ empresas, listas }: OQueSeEscolhe) {
  // The companies are spread last, so they win over any list that arrives under the same key.
  const todas = Object.entries({ ...listas, [EMPRESAS_DO_GRUPO]: empresas })
  const nomes = new Map(todas.map(([lista, itens = []]) => [lista, new Map(itens.map(({ id, nome }) => [id, nome]))]))
  // Undefined means the list itself is unknown; a map without the id means the list is known and
  // the item is not in it. Callers can tell the two cases apart.
  return (perguntaId: string): ReadonlyMap<string, string> | undefined => nomes.get(perguntaId)
}

interface Props {
  campo: CampoDaPergunta
  valor: string
  erro?: string
  escolhas: OQueSeEscolhe
  aoMudar: (valor: string) => void
  /**
   * May be called more than once for the same visit: a choice calls it immediately, and the blur
   * calls it again when the focus moves away.
   */
  aoSair: () => void
}

/**
 * Types with a control of their own need no entry here, and a type without one simply adds no
 * attributes.
 */
const ENTRADAS: Partial<Record<TipoDeCampo, ComponentProps<'input'>>> = {
  // O teclado de números não tem as letras dos CNPJs novos.
  cnpj: { autoCapitalize: 'characters', placeholder: '00.000.000/0000-00' },
  cpf: { inputMode: 'numeric', placeholder: '000.000.000-00' },
  cep: { inputMode: 'numeric', placeholder: '00000-000', autoComplete: 'postal-code' },
  email: { type: 'email', autoCapitalize: 'none' },
  emails: { inputMode: 'email', autoCapitalize: 'none', placeholder: 'ana@empresa.com.br, rui@empresa.com.br' },
  telefone: { type: 'tel', placeholder: '(21) 99999-0000' },
  mes: { placeholder: 'mm/aaaa' },
  inteiro: { inputMode: 'numeric' },
  digitos: { inputMode: 'numeric' },
  percentual: { inputMode: 'decimal' },
}

/** Escreve-se como numa carta: "1.500" são mil e quinhentos reais. */
const CampoEmReais = comoCampo((props: ComponentProps<typeof CampoTexto>) => (
  <div className="relative">
    <span aria-hidden className="pointer-events-none absolute inset-y-0 left-3 flex items-center text-slate-500">
      R$
    </span>
    <CampoTexto {...props} inputMode="decimal" placeholder="0,00" className="pl-10 tabular-nums" />
  </div>
))

interface PropsDoSimOuNao {
  valor: string
  aoEscolher: (valor: string) => void
}

function SimOuNao({ valor, aoEscolher }: PropsDoSimOuNao) {
  // Gives each pair of radios its own group name; with a shared one, answering one yes-or-no
  // question would uncheck another on the same page. A value that is neither "sim" nor "nao"
  // leaves both unchecked.
  const nome = useId()
  return (
    <div className="grid max-w-xs grid-cols-2 gap-2">
      {[
        ['sim', 'Sim'],
        ['nao', 'Não'],
      ].map(([opcao = '', rotulo]) => (
        <label
          key={opcao}
          className="alvo flex cursor-pointer items-center gap-2 rounded-md border border-slate-300 bg-white px-3 text-sm has-checked:border-marca-600 has-checked:bg-marca-50"
        >
          <input
            type="radio"
            name={nome}
            checked={valor === opcao}
            onChange={() => aoEscolher(opcao)}
            className="size-4 accent-marca-600"
          />
          {rotulo}
        </label>
      ))}
    </div>
  )
}

/**
 * Fixed choices keep the order written in the question; states, companies and list items are
 * sorted by text. toSorted returns a new array, so the shared lists passed in are not reordered.
 */
function opcoesDoCampo({ tipo, opcoes = [], lista = '' }: CampoDaPergunta, { empresas, listas }: OQueSeEscolhe) {
  if (tipo === 'escolha') return opcoes.map(({ valor, rotulo }) => ({ id: valor, nome: rotulo }))
  if (tipo === 'uf') return UFS.toSorted(compararTexto)
  // A list that did not come in `listas` becomes an empty one, and the select then shows the
  // sentence from semOpcoes.
  const itens = tipo === 'empresa' ? empresas : (listas[lista] ?? [])
  return itens
    .map(({ id, nome }) => ({ id, nome: nome || 'Sem nome' }))
    .toSorted((a, b) => compararTexto(a.nome, b.nome))
}

const semOpcoes = (tipo: TipoDeCampo): string =>
  tipo === 'empresa' ? 'Responda primeiro as empresas do grupo' : 'Nada cadastrado ainda'

/**
 * Called as a plain function and not rendered as a component, so the control itself is the direct
 * child of CampoForm.
 */
function controleDo({ campo, valor, erro, escolhas, aoMudar, aoSair }: Props): ReactNode {
  const { tipo, max } = campo
  // aoSair is left out on purpose of these shared props: for typed fields, leaving is noticed by
  // the div in CampoDaImplantacao.
  const entrada = { value: valor, error: erro, aoMudar }
  switch (tipo) {
    case 'escolha':
    case 'uf':
    case 'empresa':
    case 'itemDaLista': {
      const opcoes = opcoesDoCampo(campo, escolhas)
      return (
        <Selecao
          opcoes={opcoes}
          vazio={opcoes.length ? 'Escolha' : semOpcoes(tipo)}
          value={valor}
          error={erro}
          aoEscolher={escolhido => {
            // Picking an option completes the answer, so there is no need to wait for the blur.
            // The change goes first, so that whoever handles the exit already has the new value.
            aoMudar(escolhido)
            aoSair()
          }}
        />
      )
    }
    case 'textoLongo':
      // A limit set in the question takes precedence over the general one; the same holds for the
      // short text below.
      return <CaixaDeTexto {...entrada} rows={3} maxLength={max ?? MAXIMO_DO_TEXTO_LONGO} />
    case 'dinheiro':
      return <CampoEmReais {...entrada} spellCheck={false} />
    case 'data':
      // Date and time do not receive the error themselves; it still appears through the frame,
      // which gets it in `moldura`.
      return <CampoData value={valor} aoCompletar={aoMudar} />
    case 'hora':
      return <CampoHora value={valor} aoMudar={aoMudar} />
    case 'texto':
      return <CampoTexto {...entrada} maxLength={max ?? MAXIMO_DO_TEXTO} />
    default:
      // The attributes of the type are spread last, so they would override the ones before them.
      return <CampoTexto {...entrada} spellCheck={false} {...ENTRADAS[tipo]} />
  }
}

export function CampoDaImplantacao(props: Props) {
  const { campo, valor, erro, aoMudar, aoSair } = props
  const { rotulo, tipo, obrigatorio, dica, largo } = campo
  const moldura = { label: rotulo, required: obrigatorio, error: erro, hint: dica }
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: só ouve o foco que sai do campo, qualquer que ele seja
    <div
      className={largo || tipo === 'textoLongo' ? CAMPO_INTEIRO : undefined}
      onBlur={({ currentTarget, relatedTarget }) => {
        // Focus moving between two controls of the same field, such as the two radios, is not an
        // exit. When it goes to nothing focusable, relatedTarget is null, contains answers false
        // and the exit counts.
        if (!currentTarget.contains(relatedTarget)) aoSair()
      }}
    >
      {tipo === 'simNao' ? (
        <GrupoForm {...moldura}>
          <SimOuNao
            valor={valor}
            aoEscolher={escolhido => {
              // Same order as in the select: the value first, then the exit that acts on it.
              aoMudar(escolhido)
              aoSair()
            }}
          />
        </GrupoForm>
      ) : (
        <CampoForm {...moldura}>{controleDo(props)}</CampoForm>
      )}
    </div>
  )
}
