import { comPontoFinal } from '@/data/texto/basico'
export interface RespostaDoFaturamento {
  gerada: boolean
  numero?: string
  emissor?: { nome: string }
  /** `motivo`: "casa-sem-email" quando não há para onde mandar. */
  email?: { enviado: boolean; para?: string; motivo?: string }
  avisos?: string[]
  explicacao?: string
  /** Não há o que cobrar: o que a casa já pagou pela noite. */
  jaPaga?: string
}

function comoFoi(email: RespostaDoFaturamento['email']): string {
  if (!email) return ''
  if (email.enviado) return ` e enviada para ${email.para}`
  return email.motivo === 'casa-sem-email'
    ? ' — a casa não tem e-mail no cadastro, então nada foi enviado'
    : ' — mas o e-mail não saiu; envie pela tela de Faturas'
}

/** O que dizer depois que a casa assina o termo. */
export function mensagemDoFaturamentoAssinado({
  gerada,
  numero,
  emissor,
  email,
  avisos = [],
  explicacao,
  jaPaga,
}: RespostaDoFaturamento): { texto: string; erro: boolean } {
  const atencao = avisos.length ? ` ATENÇÃO: ${avisos.join(' ')}` : ''
  const erro = avisos.length > 0
  if (jaPaga) return { texto: `Termo assinado. ${jaPaga} Não há mais nada a cobrar.${atencao}`, erro }
  if (!gerada) return { texto: `Termo assinado, mas a fatura NÃO foi emitida: ${explicacao ?? ''}`, erro: true }
  const por = emissor?.nome ? ` por ${emissor.nome}` : ''
  return {
    texto: `${comPontoFinal(`Termo assinado. Fatura ${numero} emitida${por}${comoFoi(email)}`)}${atencao}`,
    erro,
  }
}
