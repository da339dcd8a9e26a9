import type { Funcionario } from '@/cadastro/tipos'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { instanteNoFuso } from '@/data/calendario/fuso'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import type { RegistroDeAuditoria } from '@/data/trilha/mudanca'
import { montarRegistroDeAuditoria, registroManualDeAuditoria } from '@/data/trilha/registro'
import { acaoDaEntrada, acaoDaSaida } from './registro'
import type { MotivoDado } from './textos'

interface VisitaDeExemplo extends MotivoDado {
  haDias: number
  hora: number
  /** Sem ele, a janela foi fechada sem sair. */
  minutos?: number
  telefonesCorrigidos?: number
}

const VISITAS: readonly VisitaDeExemplo[] = [
  {
    haDias: 9,
    hora: 10,
    motivo: 'suporte',
    detalhe: 'corrigir telefones a pedido do RH',
    minutos: 18,
    telefonesCorrigidos: 2,
  },
  { haDias: 4, hora: 15, motivo: 'demonstracao', minutos: 42 },
  { haDias: 1, hora: 11, motivo: 'investigacao', detalhe: 'batida que não chegou do relógio' },
]

const AUTOR = { ...QUEM_ENTRA.equipe, email: 'equipe@demonstracao.example' }

function registrosDaVisita(visita: VisitaDeExemplo, hoje: Dia, equipe: readonly Funcionario[]): RegistroDeAuditoria[] {
  const { haDias, hora, minutos, telefonesCorrigidos = 0 } = visita
  const [ano, mes, dia] = somarDias(hoje, -haDias).split('-').map(Number) as [number, number, number]
  const entrada = +instanteNoFuso(ano, mes, dia, hora, 5)
  const aos = (minuto: number) => ({
    quando: new Date(entrada + minuto * 60_000).toISOString(),
    modoSuporte: true,
  })
  const correcoes = equipe
    .slice(0, telefonesCorrigidos)
    .map(({ id, ...ficha }, i) =>
      montarRegistroDeAuditoria(
        { acao: 'alteracao', colecao: 'funcionarios', docId: id, antes: { ...ficha, tel: '' }, depois: ficha },
        AUTOR,
        aos(4 + 3 * i),
      ),
    )
  return [
    registroManualDeAuditoria(acaoDaEntrada(visita, entrada), AUTOR, aos(0)),
    ...correcoes,
    minutos === undefined
      ? null
      : registroManualDeAuditoria(acaoDaSaida(minutos, entrada + minutos * 60_000), AUTOR, aos(minutos)),
  ].filter(registro => registro !== null)
}

/** As visitas da equipe da plataforma, no histórico do cliente. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar: (hoje, acervo) => {
    const equipe = acervo<Funcionario>('funcionarios')
    return VISITAS.flatMap(visita =>
      registrosDaVisita(visita, hoje, equipe).map((registro, i) =>
        documento('logs', { id: `visita-${visita.haDias}-${i}`, ...registro }),
      ),
    )
  },
}
