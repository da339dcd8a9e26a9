import { Aviso } from '@/data/ui/avisos/Aviso'
import { avisoDoS1000 } from '../../mes/situacaoDoS1000'
import type { PropsDaAba } from '../useCentral'
import { useEmpregador } from './useEmpregador'

export function AvisoDoEmpregador({ central: { empresa, ambiente } }: PropsDaAba) {
  const aviso = avisoDoS1000({ ambiente, empregador: useEmpregador(empresa, ambiente) })
  return aviso && <Aviso gravidade={aviso.rejeitado ? 'impede' : 'atencao'}>{aviso.texto}</Aviso>
}
