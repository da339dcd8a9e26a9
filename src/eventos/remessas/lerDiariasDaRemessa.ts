import { CAMPO_ID } from '@nuvem/comum/consulta'
import { lerComValores } from '@/data/leituras/umaVez'
import type { RemessaDeEvento } from '../tiposDaNoite'

/** De que noite forem: a tela só tem à mão as do período escolhido. */
export const lerDiariasDaRemessa = ({ presencaIds }: Pick<RemessaDeEvento, 'presencaIds'>) =>
  lerComValores('eventos_presencas', CAMPO_ID, presencaIds)
