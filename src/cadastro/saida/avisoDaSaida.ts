import type { TipoDoToast } from '@/data/ui/avisos/toasts'
import type { SaidaDaPessoa } from './fichaDeColaborador'

export interface AvisoDaAcao {
  texto: string
  tipo: TipoDoToast
}

/** O que a saída desligou, e o que ainda está com a pessoa. */
export function avisoDaSaida(nome: string, { escalas, biometrias, bens }: SaidaDaPessoa): AvisoDaAcao {
  const [primeiroNome] = (nome || 'Colaborador').trim().split(/\s+/)
  const feito = `${primeiroNome}: desligamento concluído — ${escalas} escala(s) e ${biometrias} rosto(s) desativados.`
  if (!bens.length) return { texto: feito, tipo: 'success' }
  const atencao = `ATENÇÃO: ${bens.length} equipamento(s) seguem com a pessoa — registre a devolução no Patrimônio.`
  return { texto: `${feito} ${atencao}`, tipo: 'error' }
}
