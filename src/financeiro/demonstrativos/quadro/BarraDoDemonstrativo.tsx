/*
 * Draws the filter bar of a demonstrativo and turns each choice into a change of filters. It keeps
 * no filter values itself: they arrive in filtros, and a choice goes out either through mudar,
 * which takes a partial change, or through aplicar, which replaces the whole set. The only local
 * state is whether the extra options are open. Which fields appear depends on the tipo, the
 * regime, the eixo and the escopo, so one choice can make another field come or go. CompararCom
 * mixes plain comparisons with ready-made sets of filters in one list.
 */
import { SlidersHorizontal } from 'lucide-react'
import { useState } from 'react'
import { compararTexto } from '@/data/texto/basico'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import { Botao } from '@/data/ui/pagina/Botao'
import type { ContaFinanceira } from '../../contas/tipos'
import { atalhosDeComparacao } from '../dre/atalhosDeComparacao'
import type { FiltrosDoDemonstrativo as Filtros, TipoDeDemonstrativo } from '../motor/tipos'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { CamposDoPeriodo, Escolha, FILA_DE_FILTROS } from './camposDoFiltro'
import {
  COMPARACOES,
  EIXOS,
  ESCOPOS,
  filtrosParaUrl,
  lerFiltros,
  MODOS,
  NIVEL_MAXIMO,
  PASSOS,
  passoCabeNoRegime,
  REGIMES,
  temOrcado,
} from './filtros'

interface Props {
  tipo: TipoDeDemonstrativo
  filtros: Filtros
  mudar: (mudanca: Partial<Filtros>) => void
  /** Em vez dos filtros de agora, e não somados a eles. */
  aplicar: (params: Record<string, string>) => void
  listas: CadastrosDosRelatorios['listas']
  contas: readonly ContaFinanceira[]
}

type Opcao = [valor: string, rotulo: string]
/**
 * Maps each filter name to itself when its value fits T and to never otherwise, then takes the
 * union. With boolean that leaves names such as av and zeros; with string it leaves out nivel,
 * which is a number. The helpers escolha and marca can therefore only be given fields they are
 * able to draw.
 */
type CampoDoTipo<T> = { [C in keyof Filtros]: Filtros[C] extends T ? C : never }[keyof Filtros]

/**
 * One option for each level from 0 up to and including NIVEL_MAXIMO, hence the + 1 in the length.
 * The id is text while filtros.nivel is a number, so the value is converted with String on the way
 * in and Number on the way out.
 */
const NIVEIS = Array.from({ length: NIVEL_MAXIMO + 1 }, (_, n) => ({
  id: String(n),
  nome: n,
  titulo: `Abrir até o nível ${n}`,
}))

const peloNome = (a: Opcao, b: Opcao) => compararTexto(a[1], b[1])

export function BarraDoDemonstrativo({ tipo, filtros, mudar, aplicar, listas, contas }: Props) {
  const [aberta, setAberta] = useState(false)
  const { regime, eixo, escopo, modo } = filtros
  // Reading an empty address yields the defaults for this tipo. With the bar closed, escolha draws
  // a field only when its value differs from them, so a filter that is changing the numbers stays
  // in sight while the untouched ones are hidden.
  const padrao = lerFiltros(new URLSearchParams(), tipo)
  const peloCaixa = regime === 'caixa'
  const noTempo = eixo === 'tempo'
  /** Fechada a barra, ficam à vista só as que dizem por que os números são estes. */
  const escolha = (nome: string, campo: CampoDoTipo<string>, opcoes: Opcao[], junto?: Partial<Filtros>) =>
    (aberta || filtros[campo] !== padrao[campo]) && (
      <Escolha
        nome={nome}
        valor={filtros[campo]}
        opcoes={opcoes}
        aoMudar={valor => mudar({ [campo]: valor, ...junto })}
      />
    )
  // Unlike escolha, this has no test of its own for the closed bar: its calls all sit in the block
  // drawn only when aberta is true.
  const marca = (rotulo: string, campo: CampoDoTipo<boolean>) => (
    <LinhaDeMarcar checked={filtros[campo]} aoMudar={ligado => mudar({ [campo]: ligado })}>
      {rotulo}
    </LinhaDeMarcar>
  )
  return (
    <div data-sem-aviso className="flex flex-col gap-2">
      <div className={FILA_DE_FILTROS}>
        <CamposDoPeriodo periodo={filtros} emDias={peloCaixa} aoMudar={mudar} />
        <CompararCom tipo={tipo} filtros={filtros} mudar={mudar} aplicar={aplicar} />
        {tipo === 'dre' && escolha('Regime', 'regime', Object.entries(REGIMES))}
        {escolha('Colunas por', 'eixo', Object.entries(EIXOS))}
        {noTempo &&
          escolha(
            'Passo',
            'passo',
            Object.entries(PASSOS).filter(([passo]) => passoCabeNoRegime(passo, regime)),
          )}
        {escolha('Recorte', 'escopo', Object.entries(ESCOPOS), { escopoId: '' })}
        {escopo !== 'todos' && escopo !== 'estrutura' && (
          <Escolha
            nome={ESCOPOS[escopo]}
            valor={filtros.escopoId}
            opcoes={[['', 'Escolha…'], ...listas[escopo].map(({ id, nome }): Opcao => [id, nome]).sort(peloNome)]}
            aoMudar={escopoId => mudar({ escopoId })}
          />
        )}
        {peloCaixa &&
          escolha('Conta', 'conta', [
            ['', 'Todas'],
            ...contas.map(({ id, apelido }): Opcao => [id, apelido || id]).sort(peloNome),
          ])}
        {peloCaixa && escolha('Caixa', 'modo', Object.entries(MODOS))}
        <Botao
          variante="secundario"
          icone={<SlidersHorizontal aria-hidden size={16} />}
          aria-expanded={aberta}
          onClick={() => setAberta(!aberta)}
        >
          {aberta ? 'Menos opções' : 'Mais opções'}
        </Botao>
      </div>
      {aberta && (
        <div className="flex flex-wrap items-center gap-x-5">
          <div className="flex items-center gap-2 text-sm text-slate-700">
            Níveis
            <Segmentos
              rotulo="Níveis"
              valor={String(filtros.nivel)}
              opcoes={NIVEIS}
              aoMudar={nivel => mudar({ nivel: Number(nivel) })}
            />
          </div>
          {marca('Análise vertical', 'av')}
          {noTempo && marca('Análise horizontal', 'ah')}
          {temOrcado(filtros) && marca('Orçado', 'orcado')}
          {marca('Linhas zeradas', 'zeros')}
          {!peloCaixa && marca('Faturas previstas', 'previstas')}
          {peloCaixa && modo !== 'realizado' && marca('Atraso típico dos clientes', 'atraso')}
        </div>
      )}
    </div>
  )
}

/** As comparações de um período, e as que a DRE já traz prontas, com o período e as colunas delas. */
function CompararCom({ tipo, filtros, mudar, aplicar }: Omit<Props, 'listas' | 'contas'>) {
  // Each entry is a title, a middle item not used here, and the address parameters to apply.
  const prontas = tipo === 'dre' ? atalhosDeComparacao() : []
  // Two sets of filters count as equal when they would write the same address. Both sides go
  // through lerFiltros and filtrosParaUrl, so a shortcut that names only a few parameters is
  // compared with its defaults filled in.
  const noEndereco = (um: Filtros) => JSON.stringify(filtrosParaUrl(um, tipo))
  // Found from the filters rather than remembered, so changing any filter that reaches the address
  // makes the select fall back to filtros.comparar.
  const escolhida = prontas.find(
    ([, , busca]) => noEndereco(lerFiltros(new URLSearchParams(busca), tipo)) === noEndereco(filtros),
  )
  // There are three ways out. A ready-made comparison replaces all the filters. Leaving one for a
  // plain comparison sends only comparar, so the period and columns the shortcut had brought do
  // not linger. Otherwise the other filters stay, and the eixo goes to tempo.
  function escolher(valor: string) {
    const pronta = prontas.find(([titulo]) => titulo === valor)
    // The cast only holds when no title matched, since the select mixes titles with the keys of
    // COMPARACOES; that is why pronta is tested first.
    const comparar = valor as Filtros['comparar']
    if (pronta) aplicar(pronta[2])
    else if (escolhida) aplicar(filtrosParaUrl({ comparar }, tipo))
    else mudar({ comparar, eixo: 'tempo' })
  }
  return (
    <Escolha
      nome="Comparar com"
      valor={escolhida?.[0] ?? filtros.comparar}
      opcoes={[...Object.entries(COMPARACOES), ...prontas.map(([titulo]): Opcao => [titulo, titulo])]}
      aoMudar={escolher}
      className="sm:w-56!"
    />
  )
}
