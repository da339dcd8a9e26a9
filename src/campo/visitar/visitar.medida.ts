/*
 * Measures two costs that should not grow with use: the bytes sent for one more trail position,
 * and the time to open a supervisor's routes after a long history. Each measure is a ratio of a
 * large case to a small one, held to a limit of 1.5, so it does not depend on the speed of the
 * machine. The second one seeds an in-memory server before comparing.
 */
import { comparar, type Medida, type Medir } from '@ferramentas/medidas/medida'
import { codificar } from '@nuvem/comum/valores'
import { somarDias } from '@/data/calendario/dias'
import { abrirServidor } from '@/servidor'
import { escritasDaPosicao } from './gravarRota'
import { MAXIMO_DE_PONTOS } from './seguirPosicao'
import type { PontoDaTrilha } from './visitaEstado'

const HOJE = '2026-09-30'

const ponto = (n: number): PontoDaTrilha => ({
  lat: -22.903_512 + n / 1e5,
  lng: -43.209_634,
  em: new Date(Date.parse('2026-09-30T11:00:00Z') + n * 75_000).toISOString(),
})
const trilhaDe = (pontos: number) => Array.from({ length: pontos }, (_, n) => ponto(n))

/** Os bytes que o telefone manda com mais um ponto, numa trilha que já tem tantos. */
function bytesDaPosicao(pontos: number): number {
  const ultima = ponto(pontos)
  // The existing trail goes in as current state; if the write resent it whole, the size would grow
  // with the number of points.
  return JSON.stringify(codificar(escritasDaPosicao({ trilha: trilhaDe(pontos) }, ultima, { ultimaPosicao: ultima })))
    .length
}

async function minhaRotaDepoisDeDoisAnos(): Promise<Medida> {
  const { banco, fechar } = await abrirServidor({ porta: 0, memoria: true, registro: 'calado' })
  const trilha = trilhaDe(100)
  const semear = async (ambiente: string, dias: number) => {
    for (let atras = 0; atras < dias; atras++) {
      const doDia = banco.lote()
      const data = somarDias(HOJE, -atras)
      // Five supervisors a day make 3650 routes over 730 days, against 150 over 30. Only today's
      // are still open, so both queries for f1 find one route in either environment and just the
      // stored history differs.
      for (let quem = 0; quem < 5; quem++)
        doDia.criar(`orgs/${ambiente}/visitas_execucoes/${quem}-${data}`, {
          supervisorId: `f${quem}`,
          data,
          trilha,
          status: atras ? 'concluida' : 'em_andamento',
        })
      await banco.semGatilhos().escrever(doDia)
    }
  }
  await semear('antiga', 730)
  await semear('nova', 30)
  const abrir = (ambiente: string) =>
    Promise.all(
      [['data', '==', HOJE] as const, ['status', 'in', ['em_andamento', 'aguardando_aprovacao']] as const].map(filtro =>
        banco.buscar(`orgs/${ambiente}/visitas_execucoes`, { filtros: [['supervisorId', '==', 'f1'], [...filtro]] }),
      ),
    )
  const valor = await comparar(
    41,
    () => abrir('antiga'),
    () => abrir('nova'),
  )
  // The server must stay open until both sides have been timed.
  await fechar()
  return { nome: 'abrir "Minha rota de visitas" com dois anos de rotas ÷ com um mês', valor, limite: 1.5 }
}

export const medir: Medir = async () => [
  {
    nome: 'os bytes que o telefone manda no ponto 500 da trilha ÷ no primeiro',
    valor: bytesDaPosicao(MAXIMO_DE_PONTOS - 1) / bytesDaPosicao(0),
    limite: 1.5,
  },
  await minhaRotaDepoisDeDoisAnos(),
]
