/*
 * Two form fields for picking a financial category or a cost centre by id. Each takes its list
 * from a hook, shows an empty first option and reports the chosen id through aoMudar. When the
 * current value is not among the options on offer, it is added as an extra one, so opening an old
 * record still shows what it holds.
 */
import { useMemo } from 'react'
import { comoCampo } from '@/data/ui/formulario/CampoForm'
import { opcoesDaLista } from '@/data/ui/formulario/opcoesDaLista'
import { type PropsDaSelecao, Selecao } from '@/data/ui/formulario/Selecao'
import { rotuloDoCentro } from './centrosDeCusto'
import { agruparPlanoDeContas } from './planoDeContas'
import { useCentrosDeCusto } from './useCentrosDeCusto'
import { usePlanoDeContas } from './usePlanoDeContas'

/**
 * The three omitted props are redefined or filled in here, so a caller can't pass its own option
 * list.
 */
interface Props extends Omit<PropsDaSelecao, 'onChange' | 'children' | 'value'> {
  value: string | null | undefined
  aoMudar: (id: string) => void
  /** O que se lê enquanto nada foi escolhido. */
  vazio?: string
}

// Nos dois, o que foi arquivado só aparece no registro que já o tinha.

export const SeletorDeCategoria = comoCampo(function SeletorDeCategoria({
  value,
  aoMudar,
  vazio = 'Escolha a categoria',
  natureza = 'saida',
  ...resto
}: Props & { natureza?: 'entrada' | 'saida' }) {
  const { categorias, nomeDaCategoria } = usePlanoDeContas()
  // Groups that are not operational are offered for both naturezas; an operational one needs the
  // matching natureza. With 'saida', an operational group of 'entrada' drops out. Subgroups are
  // flattened because an optgroup can't hold another.
  const grupos = useMemo(
    () =>
      agruparPlanoDeContas(categorias)
        .filter(({ grupo }) => !grupo.operacional || grupo.natureza === natureza)
        .map(({ grupo, subgrupos }) => ({ ...grupo, categorias: subgrupos.flatMap(sub => sub.categorias) })),
    [categorias, natureza],
  )
  // Without this test an archived value would match no option and the field would not show the
  // record's category.
  const oferecida = grupos.some(grupo => grupo.categorias.some(({ id }) => id === value))
  return (
    <Selecao {...resto} value={value ?? ''} aoEscolher={aoMudar}>
      <option value="">{vazio}</option>
      {value && !oferecida && <option value={value}>{nomeDaCategoria(value)}</option>}
      {grupos.map(grupo => (
        <optgroup key={grupo.id} label={grupo.rotulo}>
          {opcoesDaLista(grupo.categorias)}
        </optgroup>
      ))}
    </Selecao>
  )
})

export const SeletorDeCentro = comoCampo(function SeletorDeCentro({
  value,
  aoMudar,
  vazio = 'Nenhum',
  ...resto
}: Props) {
  const { centros, paraEscolha } = useCentrosDeCusto()
  // paraEscolha holds what may be chosen now, while centros is used to find the label of a value
  // left out of it.
  const oferecido = paraEscolha.some(({ id }) => id === value)
  return (
    <Selecao {...resto} value={value ?? ''} aoEscolher={aoMudar}>
      <option value="">{vazio}</option>
      {value && !oferecido && <option value={value}>{rotuloDoCentro(value, centros) ?? '—'}</option>}
      {paraEscolha.map(({ id, rotulo }) => (
        <option key={id} value={id}>
          {rotulo}
        </option>
      ))}
    </Selecao>
  )
})
