import { onde } from '@nuvem/cliente/banco'
import { hoje } from '@/data/calendario/fuso'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Despesa } from '../../despesa'
import { contasPorLancarNoMes } from '../../recorrentes/mesesDaContaFixa'
import { useContasFixas } from '../../recorrentes/useContasFixas'
import { useDespesasEmAberto } from '../useDespesas'
import { conferirDuplicidade } from './conferirDuplicidade'
import type { RascunhoDaDespesa } from './rascunho'

const useAsQueTem = (campo: keyof Despesa, valor: string | number) =>
  useCollection(valor ? 'despesas' : semColecao, onde(campo, '==', valor)).data

/**
 * Lê toda a história do fornecedor: a nota paga há um ano é a que ninguém lembra. O débito que veio do extrato, sem
 * fornecedor, só se acha pelo valor.
 */
export function AvisosDeDuplicidade({ form, editandoId }: { form: RascunhoDaDespesa; editandoId?: string }) {
  const recorrentes = useContasFixas(hoje())
  const mes = form.dataVencimento.slice(0, 7)
  const modelosPorLancar =
    recorrentes.carregando || mes < recorrentes.hoje.slice(0, 7)
      ? []
      : contasPorLancarNoMes(recorrentes.contas, recorrentes.despesas, mes)
  const lidas = mapaPorId([
    ...useDespesasEmAberto().despesas,
    ...useAsQueTem('fornecedorId', form.fornecedorId),
    ...useAsQueTem('fornecedorNome', form.fornecedorNome.trim()),
    ...useAsQueTem('valorCentavos', form.valorCentavos),
  ])
  const avisos = conferirDuplicidade({
    nova: form,
    existentes: [...lidas.values()],
    modelosPorLancar,
    empresaDe: recorrentes.empresaDe,
    editandoId,
  })
  return avisos.map(({ tipo, texto }) => (
    <Aviso key={tipo} papel="alert">
      {texto}
    </Aviso>
  ))
}
