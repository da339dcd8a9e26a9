import type { CanalDaRegua, CobrancaAutomatica, EtapaDaRegua } from '@/folha/parametros/cobrancaAutomatica'
import { vencimentoEstimado } from '../fatura/vencimento'
import type { Fatura } from '../tipos'

export const ROTULOS_DO_TOM: Readonly<Record<EtapaDaRegua['tom'], string>> = {
  lembrete: 'Lembrete',
  vencimento: 'Aviso de vencimento',
  atraso: 'Cobrança de atraso',
  urgente: 'Cobrança urgente',
}

/** Enquanto o vencimento espera pelo atesto, é ele que se pede, e não o pagamento. */
export const nomeDaCarta = (fatura: Fatura, { tom }: Pick<EtapaDaRegua, 'tom'>): string =>
  vencimentoEstimado(fatura) ? 'Falta o atesto' : ROTULOS_DO_TOM[tom]

/** O nome da cobrança automática entre os avisos que podem sair pelo WhatsApp. */
export const CHAVE_DA_REGUA_NO_WHATSAPP = 'cobranca_regua'

export const REGUA_PADRAO: readonly EtapaDaRegua[] = [
  { dias: -3, tom: 'lembrete', ativo: true, canais: ['email'] },
  { dias: 0, tom: 'vencimento', ativo: true, canais: ['email'] },
  { dias: 3, tom: 'atraso', ativo: true, canais: ['email'] },
  { dias: 10, tom: 'atraso', ativo: true, canais: ['email'] },
  { dias: 20, tom: 'urgente', ativo: true, canais: ['email'] },
]

export const reguaParaGravar = ({ ativo, etapas, perfis, whatsappModelo }: CobrancaAutomatica): CobrancaAutomatica => ({
  ativo,
  etapas,
  perfis: perfis.map(perfil => ({ ...perfil, nome: perfil.nome.trim() })).filter(({ nome }) => nome),
  whatsappModelo: { nome: whatsappModelo.nome.trim(), idioma: 'pt_BR' },
})

export const quandoDaEtapa = ({ dias }: Pick<EtapaDaRegua, 'dias'>): string =>
  dias ? `${Math.abs(dias)} dia(s) ${dias < 0 ? 'antes do' : 'após o'} vencimento` : 'no dia do vencimento'

/** O último canal não se desliga. */
export function alternarCanal(etapa: EtapaDaRegua, canal: CanalDaRegua): EtapaDaRegua {
  const canais = etapa.canais.includes(canal) ? etapa.canais.filter(outro => outro !== canal) : [...etapa.canais, canal]
  return canais.length ? { ...etapa, canais } : etapa
}

export const limitesDosDias = ({ dias }: EtapaDaRegua) => (dias < 0 ? { min: -15, max: -1 } : { min: 1, max: 90 })

/** A etapa não muda de lado do vencimento; o que não é número deixa os dias como estavam. */
export function comOsDias(etapa: EtapaDaRegua, digitado: string): EtapaDaRegua {
  const [dias, { min, max }] = [Math.abs(Math.trunc(Number(digitado))) * Math.sign(etapa.dias), limitesDosDias(etapa)]
  return dias ? { ...etapa, dias: Math.min(max, Math.max(min, dias)) } : etapa
}

export const lerRegua = (guardada: Partial<CobrancaAutomatica> | undefined): CobrancaAutomatica => ({
  ativo: guardada?.ativo === true,
  etapas: guardada?.etapas?.length ? guardada.etapas : [...REGUA_PADRAO],
  perfis: guardada?.perfis ?? [],
  whatsappModelo: { nome: guardada?.whatsappModelo?.nome ?? '', idioma: 'pt_BR' },
})
