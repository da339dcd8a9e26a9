import { diaEMes } from '@/data/calendario/textos'
import { emLista } from '@/data/texto/basico'
import { entregaOSistema, ROTULOS_DA_RESPOSTA } from '../../envelope/situacao'
import type { Signatario } from '../../tipos'

export interface Etapa {
  feito: boolean
  rotulo: string
  quando?: string
}

/** Do link à resposta. O que a pessoa pulou, porque já respondeu sem isso, não aparece por fazer. */
export function etapasDaPessoa(pessoa: Signatario): Etapa[] {
  const { canalDoLink, enviadoEm, lembradoEm, vistoEm, resposta, respondeuEm } = pessoa
  const respondeu = !!resposta
  const etapas: (Etapa | false)[] = [
    entregaOSistema(canalDoLink) &&
      (!!enviadoEm || !respondeu) && { feito: !!enviadoEm, rotulo: 'Link enviado', quando: enviadoEm },
    !!lembradoEm && !respondeu && { feito: true, rotulo: 'Lembrete enviado', quando: lembradoEm },
    (!!vistoEm || !respondeu) && { feito: !!vistoEm, rotulo: 'Abriu o documento', quando: vistoEm },
    { feito: respondeu, rotulo: resposta ? ROTULOS_DA_RESPOSTA[resposta] : 'Respondeu', quando: respondeuEm },
  ]
  return etapas.filter(etapa => etapa !== false)
}

/** Em que dias do espelho não concordou. */
export const diasComRessalva = ({ diasMarcados }: Signatario): string =>
  diasMarcados?.length ? emLista(diasMarcados.map(diaEMes)) : ''
