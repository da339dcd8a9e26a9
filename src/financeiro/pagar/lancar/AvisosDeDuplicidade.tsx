import { onde } from '@nuvem/cliente/banco'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { useCollection } from '@/data/leituras/ganchos'
import { semColecao } from '@/data/leituras/referencias'
import { Aviso } from '@/data/ui/avisos/Aviso'
import type { Despesa } from '../../despesa'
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
  const lidas = mapaPorId([
    ...useDespesasEmAberto().despesas,
    ...useAsQueTem('fornecedorId', form.fornecedorId),
    ...useAsQueTem('fornecedorNome', form.fornecedorNome.trim()),
    ...useAsQueTem('valorCentavos', form.valorCentavos),
  ])
  return conferirDuplicidade({ nova: form, existentes: [...lidas.values()], editandoId }).map(({ tipo, texto }) => (
    <Aviso key={tipo} papel="alert">
      {texto}
    </Aviso>
  ))
}
