import { compararTexto } from '@/data/texto/basico'
import { LinhaDeMarcar } from '@/data/ui/formulario/linhas'
import { Segmentos } from '@/data/ui/listas/Segmentos'
import type { ContaFinanceira } from '../../contas/tipos'
import type { FiltrosDoDemonstrativo as Filtros, TipoDeDemonstrativo } from '../motor/tipos'
import type { CadastrosDosRelatorios } from '../useCadastrosDosRelatorios'
import { CamposDoPeriodo, Escolha, FILA_DE_FILTROS } from './camposDoFiltro'
import {
  COMPARACOES,
  EIXOS,
  ESCOPOS,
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
  listas: CadastrosDosRelatorios['listas']
  contas: readonly ContaFinanceira[]
}

type Opcao = [valor: string, rotulo: string]
type CampoDoTipo<T> = { [C in keyof Filtros]: Filtros[C] extends T ? C : never }[keyof Filtros]

const NIVEIS = Array.from({ length: NIVEL_MAXIMO + 1 }, (_, n) => ({
  valor: String(n),
  rotulo: n,
  titulo: `Abrir até o nível ${n}`,
}))

const peloNome = (a: Opcao, b: Opcao) => compararTexto(a[1], b[1])

export function BarraDoDemonstrativo({ tipo, filtros, mudar, listas, contas }: Props) {
  const { regime, eixo, escopo, modo } = filtros
  const peloCaixa = regime === 'caixa'
  const noTempo = eixo === 'tempo'
  const escolha = (nome: string, campo: CampoDoTipo<string>, opcoes: Opcao[], junto?: Partial<Filtros>) => (
    <Escolha
      nome={nome}
      valor={filtros[campo]}
      opcoes={opcoes}
      onChange={valor => mudar({ [campo]: valor, ...junto })}
    />
  )
  const marca = (rotulo: string, campo: CampoDoTipo<boolean>) => (
    <LinhaDeMarcar checked={filtros[campo]} onChange={ligado => mudar({ [campo]: ligado })}>
      {rotulo}
    </LinhaDeMarcar>
  )
  return (
    <div data-sem-aviso className="cartao flex flex-col gap-2 pb-2">
      <div className={FILA_DE_FILTROS}>
        <CamposDoPeriodo periodo={filtros} emDias={peloCaixa} onChange={mudar} />
        {tipo === 'dre' && escolha('Regime', 'regime', Object.entries(REGIMES))}
        {escolha('Colunas por', 'eixo', Object.entries(EIXOS))}
        {noTempo &&
          escolha(
            'Passo',
            'passo',
            Object.entries(PASSOS).filter(([passo]) => passoCabeNoRegime(passo, regime)),
          )}
        {noTempo && escolha('Comparar com', 'comparar', Object.entries(COMPARACOES))}
        {escolha('Recorte', 'escopo', Object.entries(ESCOPOS), { escopoId: '' })}
        {escopo !== 'todos' &&
          escopo !== 'estrutura' &&
          escolha(ESCOPOS[escopo], 'escopoId', [
            ['', 'Escolha…'],
            ...listas[escopo].map(({ id, nome }): Opcao => [id, nome]).sort(peloNome),
          ])}
        {peloCaixa &&
          escolha('Conta', 'conta', [
            ['', 'Todas'],
            ...contas.map(({ id, apelido }): Opcao => [id, apelido || id]).sort(peloNome),
          ])}
        {peloCaixa && escolha('Caixa', 'modo', Object.entries(MODOS))}
      </div>
      <div className="flex flex-wrap items-center gap-x-5">
        <div className="flex items-center gap-2 text-sm text-slate-700">
          Níveis
          <Segmentos
            rotulo="Níveis"
            valor={String(filtros.nivel)}
            opcoes={NIVEIS}
            onChange={nivel => mudar({ nivel: Number(nivel) })}
          />
        </div>
        {marca('Análise vertical', 'av')}
        {noTempo && marca('Análise horizontal', 'ah')}
        {temOrcado(filtros) && marca('Orçado', 'orcado')}
        {marca('Linhas zeradas', 'zeros')}
        {!peloCaixa && marca('Faturas previstas', 'previstas')}
        {peloCaixa && modo !== 'realizado' && marca('Atraso típico dos clientes', 'atraso')}
      </div>
    </div>
  )
}
