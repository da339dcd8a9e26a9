/*
 * Builds example records of visit reports sent to clients, derived from the example executions
 * already in the acervo. Executions are grouped by route, because the route decides whether its
 * reports go out automatically, and each visit then yields one record or none. The results depend
 * only on the acervo and the given day, with failures placed by position rather than by chance.
 */
import type { Cliente } from '@/cadastro/tipos'
import { mascarar } from '@/comunicacao/avisar/servidor/enviarAoCliente'
import { type Dia, somarDias } from '@/data/calendario/dias'
import { type Acervo, type DocumentoDeExemplo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { QUEM_ENTRA } from '@/data/demonstracao/quemEntra'
import { agruparPor } from '@/data/empresa/agruparPor'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import type { Posto } from '@/escalas/tipos'
import type { ExecucaoVisita, RotaDeVisita, VisitaAoPosto } from '../visitar/tipos'
import { momentoDaConclusao } from '../visitar/visitaEstado'
import { resumoParaOHistorico } from './relatorio/visitaRelatorio'
import { DIAS_DO_LINK, idDoEnvio, UM_DIA } from './servidor/envioDaVisita'
import type { EnvioDoRelatorioDaVisita } from './tipos'

/** As rotas que pedem mandam sozinhas; das outras, a central manda quase todas na manhã seguinte. */
function envioDe(
  execucao: ExecucaoVisita,
  visita: VisitaAoPosto,
  sozinha: boolean,
  cliente: Cliente | undefined,
  falhou: boolean,
): EnvioDoRelatorioDaVisita | null {
  // A visit that was never concluded, or whose post leads to no client, produces no record.
  const conclusao = momentoDaConclusao(visita)
  if (!conclusao || !cliente) return null
  // Automatic sends land 20 seconds after the conclusion, manual ones 14 hours after: a visit
  // concluded at 18:00 is sent at 08:00 the next day.
  const em = new Date(Date.parse(conclusao) + (sozinha ? 20_000 : 14 * 3_600_000)).toISOString()
  const { postoId } = visita
  return {
    id: idDoEnvio(execucao.id, postoId),
    execId: execucao.id,
    postoId,
    clienteId: cliente.id,
    supervisorId: execucao.supervisorId,
    ...(sozinha && { auto: { reservadoEm: em } }),
    ultimo: {
      ok: !falhou,
      erro: falhou ? 'o servidor de e-mail do cliente recusou a carta' : '',
      em,
      origem: sozinha ? 'automatico' : 'manual',
      porNome: sozinha ? '' : QUEM_ENTRA.operacoes.nome,
      paraMascarado: mascarar([cliente.email || 'contato@cliente.example']),
    },
    ...(!falhou && {
      resumo: resumoParaOHistorico(execucao, visita),
      temLink: true,
      linkAte: new Date(Date.parse(em) + DIAS_DO_LINK * UM_DIA).toISOString(),
    }),
  }
}

function gerar(hoje: Dia, acervo: Acervo): DocumentoDeExemplo[] {
  const clientes = mapaPorId(acervo<Cliente>('clientes'))
  const postos = mapaPorId(acervo<Posto>('postos'))
  const rotas = mapaPorId(acervo<RotaDeVisita>('rotas_visitas'))
  const ontem = somarDias(hoje, -1)
  const porRota = agruparPor(acervo<ExecucaoVisita>('visitas_execucoes'), ({ rotaId }) => rotaId)
  return [...porRota].flatMap(([rotaId, execucoes]) => {
    const sozinha = !!rotas.get(rotaId)?.enviarRelatorioAoConcluir
    // Manual routes leave out yesterday and today, since adding 14 hours to a visit concluded
    // yesterday evening could give a send time still to come.
    return execucoes
      .filter(({ data }) => sozinha || data < ontem)
      .flatMap((execucao, vez) =>
        execucao.visitas.flatMap((visita, i) => {
          const cliente = clientes.get(postos.get(visita.postoId)?.clienteId ?? '')
          // Within each route, the first visit of every sixth execution kept by the filter fails:
          // vez 5, 11, 17 and so on.
          const envio = envioDe(execucao, visita, sozinha, cliente, vez % 6 === 5 && i === 0)
          return envio ? documento('visitas_envios', envio) : []
        }),
      )
  })
}

/**
 * gerar reads clients, posts, routes and executions from the acervo, so the parts that supply them
 * have to come first.
 */
export const parte: ParteDaDemonstracao = { depoisDe: ['cadastro', 'escalas/postos', 'campo/visitar'], gerar }
