/*
 * Turns the certificate's situation into a short value, a tone and a supporting phrase. The order
 * of the checks matters: failure and loading come before the certificate is touched, and absence
 * or expiry before days are counted.
 */
import { diasEntre } from '@/data/calendario/dias'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { TomDaAba } from '@/data/ui/pagina/AbaComContagem'
import type { Central } from './useCentral'

/**
 * The limit is inclusive: 30 days left already warns, 31 does not.
 */
const PERTO_DE_VENCER = 30

export function leituraDoCertificado(
  { dados, erro }: Pick<Central['situacao'], 'dados' | 'erro'>,
  agoraISO: string,
): { valor: string; tom: TomDaAba; apoio: string } {
  if (erro) return { valor: '—', tom: 'neutro', apoio: 'não foi possível consultar' }
  if (!dados) return { valor: '…', tom: 'neutro', apoio: 'consultando' }
  const { guardado, vencido, validade } = dados.certificado
  if (!guardado) return { valor: 'Sem', tom: 'ruim', apoio: 'nenhum certificado guardado' }
  if (vencido) return { valor: 'Vencido', tom: 'ruim', apoio: 'o envio ao governo para' }
  // Both moments become calendar days in the business time zone first, so the hour of the day does
  // not shift the count.
  const dias = diasEntre(diaNoFuso(agoraISO), diaNoFuso(validade))
  if (dias === null) return { valor: 'Válido', tom: 'bom', apoio: 'validade não informada' }
  return { valor: `${dias} dias`, tom: dias <= PERTO_DE_VENCER ? 'atencao' : 'bom', apoio: 'até vencer' }
}
