/*
 * Works out where a person was posted during one month and puts it into words. The reader is built
 * once per month: it indexes posts and clients by id, then serves many people through the two
 * functions it returns. Both go through `estadas`, which cuts the month to the person's time there
 * and drops posts missing from the register; one then adds names, the other writes the dates of a
 * change.
 */
import type { Cliente, Funcionario } from '@/cadastro/tipos'
import { type Dia, type Mes, type Periodo, ultimoDiaDoMes } from '@/data/calendario/dias'
import { diaEMes } from '@/data/calendario/textos'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { naData } from '@/data/passado/passado'
import { CLIENTE_POR_SABER, POSTO_SEM_NOME, type PostoDaPessoa } from '@/escalas/jornada/lotacao'
import { postosNoPeriodo } from '@/escalas/jornada/lotacaoNoPeriodo'
import type { Lotacao, Posto } from '@/escalas/tipos'

/**
 * `inicio` and `fim` are the outer limits of all the person's stretches, so a side that touches a
 * limit goes unsaid. With limits 01/12 and 31/12, a stretch from 10/12 to 12/12 gives " de 10/12 a
 * 12/12", and one from 16/12 to 31/12 gives " desde 16/12".
 */
function quando({ de, ate }: Periodo, inicio: Dia, fim: Dia): string {
  if (de > inicio && ate < fim) return de === ate ? ` em ${diaEMes(de)}` : ` de ${diaEMes(de)} a ${diaEMes(ate)}`
  return de > inicio ? ` desde ${diaEMes(de)}` : ate < fim ? ` até ${diaEMes(ate)}` : ''
}

interface Cadastros {
  postos: readonly Posto[]
  clientes: readonly Cliente[]
}

/** Os postos em que alguém esteve no mês, cada um com o cliente de então. */
export function leitorDosLugares({ postos, clientes }: Cadastros, mes: Mes) {
  const postoPorId = mapaPorId(postos)
  const clientePorId = mapaPorId(clientes)
  const nomeDe = (postoId: string) => postoPorId.get(postoId)?.nome || POSTO_SEM_NOME
  const clienteEm = (postoId: string, dia: Dia) => {
    const posto = postoPorId.get(postoId)
    return posto && naData(posto, dia).clienteId
  }
  const estadas = (lotacoes: readonly Lotacao[], pessoa: Funcionario, deQuem: typeof clienteEm) => {
    // Quem muda de posto antes de começar não esteve no primeiro.
    const de = [`${mes}-01`, pessoa.admissao ?? ''].sort().at(-1)!
    const doMes = postosNoPeriodo(lotacoes, pessoa, { de, ate: ultimoDiaDoMes(mes) }, deQuem)
    return doMes.filter(({ postoId }) => postoPorId.has(postoId))
  }

  return {
    lugaresDe: (lotacoes: readonly Lotacao[], pessoa: Funcionario): PostoDaPessoa[] =>
      estadas(lotacoes, pessoa, clienteEm).map(({ postoId, clienteId }) => ({
        postoId,
        postoNome: nomeDe(postoId),
        clienteId,
        clienteNome: clientePorId.get(clienteId)?.nome || CLIENTE_POR_SABER,
      })),

    /** "Doca até 15/12; Portaria desde 16/12"; vazio para quem não mudou de posto. */
    mudancasDe(lotacoes: readonly Lotacao[], pessoa: Funcionario): string {
      // Each post gets the same empty client, so the text depends on posts and dates, not on whose
      // post it was.
      const trechos = estadas(lotacoes, pessoa, () => '')
      const inicio = trechos.map(({ de }) => de).sort()[0]!
      const fim = trechos
        .map(({ ate }) => ate)
        .sort()
        .at(-1)!
      // With no stretches `some` is false and the undefined limits are not used. Posts that all
      // span the same dates also give an empty text.
      return trechos.some(({ de, ate }) => de > inicio || ate < fim)
        ? trechos.map(trecho => nomeDe(trecho.postoId) + quando(trecho, inicio, fim)).join('; ')
        : ''
    },
  }
}
