import { limitar, onde } from '@nuvem/cliente/banco'
import { useMemo, useState } from 'react'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import type { ContaFinanceira } from '../../contas/tipos'
import type { SessaoDeConciliacao } from '../casar/tipos'
import type { ExtratoImportado } from '../tipos'

const DIAS_A_VISTA = 45

/** O último extrato de uma conta nunca foi importado antes do dia até o qual ela está conferida. */
const inicioDoHistorico = (contas: readonly ContaFinanceira[]): Dia =>
  [somarDias(hoje(), -DIAS_A_VISTA), ...contas.flatMap(({ conciliadoAte }) => conciliadoAte || [])].sort()[0]!

/** As filas abertas, e os extratos recentes com as suas; o resto do passado, só a pedido. Sem as contas, espera. */
export function useHistorico(contas: readonly ContaFinanceira[] | null) {
  const [desde, setDesde] = useState<Dia>('')
  const [tudo, setTudo] = useState(false)
  if (contas && !desde) setDesde(inicioDoHistorico(contas))
  const [dosExtratos, dasFilas] = desde ? ['extratos_importados', 'conciliacoes'] : [semColecao, semColecao]
  const recentes = useCollection<ExtratoImportado>(dosExtratos, onde('importadoEm', '>=', desde))
  const antigos = useCollection<ExtratoImportado>(
    dosExtratos,
    onde('importadoEm', '<', desde),
    ...(tudo ? [] : [limitar(1)]),
  )
  const abertas = useCollection<SessaoDeConciliacao>(dasFilas, onde('estado', '==', 'aberta'))
  const mexidas = useCollection<SessaoDeConciliacao>(dasFilas, onde('ultimaAcaoEm', '>=', desde))
  const paradas = useCollection<SessaoDeConciliacao>(tudo ? dasFilas : semColecao, onde('ultimaAcaoEm', '<', desde))
  const inteiro = tudo && !antigos.carregando && !paradas.carregando
  return {
    extratos: useMemo(
      () =>
        [...recentes.data, ...(inteiro ? antigos.data : [])].sort((a, b) => b.importadoEm.localeCompare(a.importadoEm)),
      [recentes.data, antigos.data, inteiro],
    ),
    sessoes: useMemo(
      () => [...mapaPorId([...paradas.data, ...abertas.data, ...mexidas.data]).values()],
      [paradas.data, abertas.data, mexidas.data],
    ),
    /** Ausente quando não há mais o que ler. */
    lerOsAntigos: !tudo && antigos.data.length ? () => setTudo(true) : undefined,
    carregando: !desde || [recentes, abertas, mexidas].some(({ carregando }) => carregando),
    erro: [recentes, antigos, abertas, mexidas, paradas].find(({ erro }) => erro)?.erro,
    /** Um extrato sem fila entre as lidas pode tê-la entre as outras. */
    faltamSessoes: [abertas, mexidas, paradas].some(({ erro }) => erro),
  }
}
