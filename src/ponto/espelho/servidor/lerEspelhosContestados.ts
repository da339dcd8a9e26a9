import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { estaNaLixeira } from '@/assinaturas/envelope/guarda'
import type { Envelope, RespostaDoSignatario } from '@/assinaturas/tipos'
import type { RespostaDoPublicado } from '@/comunicacao/publicados/respostas'
import type { Mes } from '@/data/calendario/dias'
import { doMaisAntigo, donoDoEspelho, ehEspelhoDe } from '../envio/acompanhamento'
import type { EspelhoEntregue } from '../retratoDoMes'

const CONTESTAM: ReadonlySet<RespostaDoSignatario> = new Set(['concordo-com-ressalvas', 'nao-concordo'])

/** O último que cada pessoa contestou, pelo portal e pelo documento que se lhe mandou assinar. */
export async function lerEspelhosContestados(banco: Banco, ambiente: string, competencia: Mes) {
  const ler = <T>(colecao: string, ...filtros: Filtro[]) => banco.buscar<T>(`orgs/${ambiente}/${colecao}`, { filtros })
  const [publicados, envelopes] = await Promise.all([
    ler<RespostaDoPublicado>(
      'respostas_dos_publicados',
      ['referencia', '==', competencia],
      ['tipo', '==', 'espelho'],
      ['ciencia.resposta', 'in', ['ressalva', 'discordo']],
    ),
    ler<Envelope>('assinaturas', ['origem.competencia', '==', competencia]),
  ])
  const contestados: (EspelhoEntregue & { funcionarioId: string })[] = publicados.map(
    ({ funcionarioId, retrato, publicadoEm: em }) => ({ funcionarioId, competencia, retrato, em }),
  )
  const enviados = envelopes.filter(
    um => ehEspelhoDe(um, competencia) && !estaNaLixeira(um) && um.situacao !== 'cancelado',
  )
  const ultimos = new Map(enviados.sort(doMaisAntigo).map(um => [donoDoEspelho(um), um]))
  for (const [funcionarioId, { origem, signatarios, criadoEm: em }] of ultimos)
    if (signatarios?.some(({ papel, resposta }) => papel === 'assinar' && !!resposta && CONTESTAM.has(resposta)))
      contestados.push({ funcionarioId, competencia, em, ...(origem?.tipo === 'espelho-ponto' && origem) })
  return contestados
}
