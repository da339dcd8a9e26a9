import { onde } from '@nuvem/cliente/banco'
import { hoje } from '@/data/calendario/fuso'
import { ORIGEM_DA_PONTE } from '@/data/lancamentos/despesa'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { avisoDosMesesRepetidos } from './mesesRepetidos'
import type { ContaFixa } from './tipos'
import { useEmpresaQueDeve } from './useContasFixas'

/** Antes de um modelo nascer: as contas dos meses dele podem já ter vindo por uma planilha, ou à mão. */
export function AvisoDosMesesRepetidos({ modelo }: { modelo: Omit<ContaFixa, 'id'> }) {
  const dia = hoje()
  const daquiEmDiante = useCollection(
    'despesas',
    onde('dataVencimento', '>=', `${dia.slice(0, 7)}-01`),
    onde('origem', '!=', ORIGEM_DA_PONTE),
  )
  const { empresaDe } = useEmpresaQueDeve()
  const texto = avisoDosMesesRepetidos(modelo, daquiEmDiante.data, dia, empresaDe)
  return texto && <Aviso papel="alert">{texto}</Aviso>
}
