import type { AcaoManual } from '@/data/trilha/registro'
import { type MotivoDado, textoDoAcessoDoSuporte } from './textos'

const ALVO = 'Acesso da Tarvo'
const COLECAO = 'acessos_do_suporte'

const acaoDaVisita = (tipo: 'entrada' | 'saida', resumo: string): AcaoManual => ({
  colecao: COLECAO,
  docId: `${tipo}-${Date.now()}`,
  alvo: ALVO,
  resumo,
})

export const acaoDaEntrada = (motivo: MotivoDado | null): AcaoManual =>
  acaoDaVisita('entrada', textoDoAcessoDoSuporte('entrada', motivo))

export const acaoDaSaida = (minutos: number | null): AcaoManual =>
  acaoDaVisita('saida', textoDoAcessoDoSuporte('saida', null, minutos))
