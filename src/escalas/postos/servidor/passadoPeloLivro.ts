/*
 * Rebuilds which posto a lotação had on earlier days from the recorded transfers of its person.
 * For each org, recent transfers are grouped by person, chained backwards from the posto each
 * lotação has now, and turned into anteriores, written in one batch per org. A lotação whose chain
 * shares a transfer with another of the same person gets nothing.
 */
import { registrarAnterior, type ValorAnterior } from '@nuvem/comum/anteriores'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import type { PartesDe } from '@nuvem/comum/colecoes'
import type { Banco } from '@nuvem/servidor/banco'
import { mesAnterior } from '@/data/calendario/dias'
import { diaNoFuso, hoje } from '@/data/calendario/fuso'
import { agruparPor } from '@/data/empresa/agruparPor'
import type { Lotacao, MovimentoDoPosto, Posto } from '../../tipos'

type Transferencia = Pick<MovimentoDoPosto, 'postoOrigemId' | 'postoDestinoId' | 'em' | 'desfazer'>

/** As transferências que acabam no posto de hoje, da primeira para a última. */
function caminhoAte(postoId: string, transferencias: readonly Transferencia[]): Transferencia[] {
  const caminho: Transferencia[] = []
  // Goes from newest to oldest, taking a transfer only when it arrives where the chain so far
  // begins. From feira, loja to feira is taken first, then banco to loja; what does not link is
  // skipped.
  for (const uma of transferencias.toSorted((a, b) => (a.em < b.em ? 1 : -1)))
    if (uma.postoDestinoId === (caminho[0] ? caminho[0].postoOrigemId : postoId)) caminho.unshift(uma)
  return caminho
}

/** O que a lotação já valeu, pelas transferências da pessoa. O livro não diz de que lotação é cada uma: na dúvida, nada. */
export function passadoPeloLivro(
  lotacao: Pick<Lotacao, 'id' | 'postoId'>,
  daPessoa: readonly Pick<Lotacao, 'id' | 'postoId'>[],
  transferencias: readonly Transferencia[],
  nomeDoPosto: (id: string) => string | null,
): ValorAnterior[] {
  const caminho = caminhoAte(lotacao.postoId, transferencias)
  // includes compares by identity, which works because both chains hold objects from the same
  // transferencias array; copies would never match.
  const deOutra = daPessoa.some(
    ({ id, postoId }) => id !== lotacao.id && caminhoAte(postoId, transferencias).some(uma => caminho.includes(uma)),
  )
  if (deOutra) return []
  return caminho.reduce<ValorAnterior[]>((anteriores, uma, i) => {
    // An undo takes the day of the transfer it reverses: out on the 2nd and back on the 3rd both
    // count from the 2nd, so the detour leaves no past.
    const desfeita = uma.desfazer && caminho.slice(0, i).findLast(outra => outra.postoDestinoId === uma.postoOrigemId)
    const valeDesde = diaNoFuso((desfeita || uma).em)
    const [era, agora] = [uma.postoOrigemId ?? '', uma.postoDestinoId ?? '']
    const comum = { valeDesde, hoje: valeDesde }
    return registrarAnterior(registrarAnterior(anteriores, { campo: 'postoId', era, agora, ...comum }), {
      campo: 'postoNome',
      era: nomeDoPosto(era),
      agora: nomeDoPosto(agora),
      ...comum,
    })
  }, [])
}

/**
 * As transferências deste mês e do anterior, feitas antes de as lotações lembrarem o posto, ainda mudam folha, ponto e medição
 * por fechar.
 */
export async function lembrarTransferencias(banco: Banco): Promise<void> {
  const desde = `${mesAnterior(hoje().slice(0, 7))}-01`
  for (const { id: ambiente } of await banco.buscar('orgs')) {
    // The query compares a UTC timestamp with a plain date, so it lets in 2026-11-01T01:00Z, still
    // 31 October in São Paulo; the diaNoFuso condition below drops it.
    const movimentos = await banco.buscar<MovimentoDoPosto>(caminhoDaColecao(ambiente, 'postos_movimentos'), {
      filtros: [['em', '>=', desde]],
    })
    // Cada uma está no livro dos dois postos.
    const transferencias = movimentos.filter(
      ({ tipo, em, postoId, postoDestinoId }) =>
        tipo === 'transferencia' && postoId === postoDestinoId && diaNoFuso(em) >= desde,
    )
    if (!transferencias.length) continue
    const postos = await banco.buscar<Posto>(caminhoDaColecao(ambiente, 'postos'))
    const nomes = new Map(postos.map(({ id, nome }) => [id, nome]))
    const escalas = caminhoDaColecao(ambiente, 'escalas')
    const lote = banco.lote()
    for (const [funcionarioId, dela] of agruparPor(transferencias, ({ funcionarioId }) => funcionarioId)) {
      const lotacoes = await banco.buscar<Lotacao>(escalas, { filtros: [['funcionarioId', '==', funcionarioId]] })
      for (const lotacao of lotacoes) {
        const anteriores = passadoPeloLivro(lotacao, lotacoes, dela, id => nomes.get(id) ?? null)
        // Existing anteriores are kept, so running again does not overwrite them.
        if (anteriores.length && !lotacao.anteriores)
          lote.atualizar(`${escalas}/${lotacao.id}`, { anteriores } satisfies PartesDe<'escalas'>)
      }
    }
    await banco.escrever(lote)
  }
}
