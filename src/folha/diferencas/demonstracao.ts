import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import { proximaCompetencia, somarMeses } from '@/data/calendario/dias'
import { paraISO } from '@/data/calendario/fuso'
import type { DocumentoDeExemplo, ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { idDoAjuste } from '@/ponto/frequencia/tiposDeBatida'
import { calcularMesDeUmaVez } from '../calculo/calcularMes'
import { contextoDoAcervo } from '../calculo/contextoDoAcervo'
import { idDoRecado } from './recados'

const FALTAS_ABONADAS = 2

/** No último mês pago, o DP abonou depois duas faltas que já tinham sido descontadas. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['folha/fechamento'],
  gerar(hoje, acervo) {
    const competencia = somarMeses(`${hoje.slice(0, 7)}-01`, -2).slice(0, 7)
    const em = paraISO(`${proximaCompetencia(competencia)}-20T10:30`)
    const { pessoas } = calcularMesDeUmaVez(contextoDoAcervo(acervo, { competencia, empresaId: SERVICOS, hoje }))
    const ajustados = new Set(acervo('frequencia_ajustes').map(({ id }) => id))
    return pessoas
      .flatMap(({ func: { id: funcionarioId }, apuracao }) => {
        const data = apuracao.diasDeFalta.find(dia => !ajustados.has(idDoAjuste(funcionarioId, dia)))
        return data ? { funcionarioId, data } : []
      })
      .slice(0, FALTAS_ABONADAS)
      .flatMap(({ funcionarioId, data }): DocumentoDeExemplo[] => [
        {
          colecao: 'frequencia_ajustes',
          id: idDoAjuste(funcionarioId, data),
          dados: {
            funcionarioId,
            data,
            status: 'abono',
            motivo: 'Trouxe a declaração.',
            porNome: 'Rosana Teixeira',
            em,
          },
        },
        {
          colecao: 'recados_do_mes_fechado',
          id: idDoRecado(competencia, funcionarioId),
          dados: { competencia, funcionarioId, ultimaMudancaEm: em },
        },
      ])
  },
}
