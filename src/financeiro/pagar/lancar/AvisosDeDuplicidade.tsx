/*
 * Warns, while a new or edited expense is being filled in, that it may already exist. Candidates
 * come from the open expenses and from three equality queries on supplier id, supplier name and
 * amount, merged by id. Each bill in `contas` is then checked against the ones similar to it, the
 * recurring bills still to be launched in its month and the payroll entries of the same amount.
 * The warnings are grouped by `tipo`, one shown per group.
 */
import { onde } from '@nuvem/cliente/banco'
import type { Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Despesa, LancamentoDaDespesa } from '@/data/lancamentos/despesa'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { useAuth } from '@/sessao/contexto'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { contasPorLancarNoMes } from '../../recorrentes/mesesDaContaFixa'
import { useContasFixas } from '../../recorrentes/useContasFixas'
import { useDespesasEmAberto } from '../useDespesas'
import { conferirDuplicidade, procuradorDeParecidas } from './conferirDuplicidade'

interface Props {
  /** A conta inteira, e depois as parcelas dela. */
  contas: readonly [LancamentoDaDespesa, ...LancamentoDaDespesa[]]
  /**
   * Set when editing; it goes to the check and also turns off the payroll query.
   */
  editandoId?: string
}

/**
 * An empty value (undefined, '' or 0) switches to `semColecao` instead of skipping the hook, so
 * the order of hooks stays the same in every render.
 */
const useAsQueTem = (campo: keyof Despesa, valor: string | number | undefined) =>
  useCollection(valor ? 'despesas' : semColecao, onde(campo, '==', valor ?? '')).data

/**
 * Lê toda a história do fornecedor: a nota paga há um ano é a que ninguém lembra. O débito que veio do extrato, sem
 * fornecedor, só se acha pelo valor.
 */
export function AvisosDeDuplicidade({ contas, editandoId }: Props) {
  // The tuple type guarantees a first item. It is the whole bill, so 900.00 in three parts is
  // searched as 90000 cents.
  const [{ fornecedorId, fornecedorNome, valorCentavos }] = contas
  const recorrentes = useContasFixas(hoje())
  // Months compare as text: '2024-05' < '2024-06'. A bill without a due date gives '', which sorts
  // before any month and so brings no models.
  const modelosPorLancar = (mes: Mes) =>
    recorrentes.carregando || mes < recorrentes.hoje.slice(0, 7)
      ? []
      : contasPorLancarNoMes(recorrentes.contas, recorrentes.despesas, mes)
  const lidas = mapaPorId([
    ...useDespesasEmAberto().despesas,
    ...useAsQueTem('fornecedorId', fornecedorId),
    ...useAsQueTem('fornecedorNome', fornecedorNome?.trim()),
    ...useAsQueTem('valorCentavos', valorCentavos),
  ])
  const { ator } = useAuth()
  const leAFolha = !!valorCentavos && !!ator && leColecaoInteira('lancamentos_previa', ator)
  // Reads payroll only with an amount filled in, for someone who may read the whole collection,
  // and for a new expense.
  const { data: lancadosNaFolha } = useCollection(
    leAFolha && !editandoId ? 'lancamentos_previa' : semColecao,
    onde('valorCentavos', '==', valorCentavos),
  )
  const parecidasCom = procuradorDeParecidas([...lidas.values()])
  const avisos = contas.flatMap(nova =>
    conferirDuplicidade({
      nova,
      existentes: parecidasCom(nova),
      modelosPorLancar: modelosPorLancar((nova.dataVencimento ?? '').slice(0, 7)),
      lancadosNaFolha,
      empresaDe: recorrentes.empresaDe,
      editandoId,
    }),
  )
  // De muitas parcelas, basta a primeira que o diz.
  return [...agruparPor(avisos, ({ tipo }) => tipo)].map(([tipo, [primeiro]]) => (
    <Aviso key={tipo} papel="alert">
      {primeiro?.texto}
    </Aviso>
  ))
}
