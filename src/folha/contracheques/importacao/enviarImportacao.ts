/*
 * Plans an import and sends it to the server in batches. Planning hashes the new payslips, loads
 * what is already stored or published for the same months and leaves the comparison to
 * planoDaImportacao. Sending then takes only what changed, and closes with one more request that
 * carries the withdrawals and the record. All requests of one run share an import id, and a run
 * that stops halfway can be repeated, because what was stored comes back as equal.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { agoraEmISO } from '@/data/calendario/fuso'
import { soDigitos } from '@/data/texto/basico'
import { type Andamento, emFatias } from '@/data/trabalho/emFatias'
import { hashDoContracheque } from '../assinaturas'
import { COLECAO_CONTRACHEQUES, type Contracheque, semLogoDaEmpresa } from '../contracheque'
import { lerPorCompetencia } from '../lerPorCompetencia'
import { type LinhaDaImportacao, resumoDaImportacao } from './linhasDaImportacao'
import { type PlanoDaImportacao, planoDaImportacao } from './planoDaImportacao'
import {
  COLECAO_IMPORTADOS,
  type ContrachequeImportado,
  IMPORTADOS_POR_PEDIDO,
  NOMES_POR_LISTA_DO_REGISTRO,
  type RegistroDaImportacao,
  TIPOS_DE_IMPORTACAO,
  type TipoDaImportacao,
} from './tipos'

const importar = noServidor<typeof import('./servidor/contrachequesImportar.funcao')>('contrachequesImportar')

export async function prepararImportacao(linhas: readonly LinhaDaImportacao[], tipo: TipoDaImportacao) {
  // The `contracheque!` below counts on each remaining line having a payslip, those with a warning
  // included.
  const entram = linhas.filter(({ situacao }) => situacao !== 'fora')
  const competencias = entram.map(({ recibo }) => recibo.competencia)
  const [hashes, existentes, publicados] = await Promise.all([
    emFatias(entram, async ({ chave, contracheque }) => [chave, await hashDoContracheque(contracheque!)] as const),
    lerPorCompetencia<ContrachequeImportado>(COLECAO_IMPORTADOS, competencias),
    lerPorCompetencia<Contracheque>(COLECAO_CONTRACHEQUES, competencias),
  ])
  // The plan gets all lines, the rejected ones too, because a person whose line was rejected is
  // still in the file and must not be taken for absent.
  return planoDaImportacao(linhas, tipo, { hashes: new Map(hashes), existentes, publicados })
}

export interface Importacao {
  linhas: readonly LinhaDaImportacao[]
  plano: PlanoDaImportacao
  tipo: TipoDaImportacao
  arquivos: string[]
  retirar: PlanoDaImportacao['ausentes']
}

/**
 * Shared by the sending and by the record, so the people the record lists are drawn from those
 * that were sent.
 */
const aEnviar = ({ itens }: PlanoDaImportacao) => itens.filter(({ acao }) => acao !== 'igual')
/**
 * Caps the name lists of the record; the counters in its summary still cover everyone.
 */
const osPrimeiros = <T>(lista: readonly T[]) => lista.slice(0, NOMES_POR_LISTA_DO_REGISTRO)

function registroDaImportacao({ linhas, plano, tipo, arquivos, retirar }: Importacao): RegistroDaImportacao {
  const { total, vai, aviso, fora, naoFecham, competencias } = resumoDaImportacao(linhas)
  const { novos, iguais, mudaram, soIdentificacao } = plano
  return {
    tipo: TIPOS_DE_IMPORTACAO[tipo].tipo,
    tipoDaImportacao: tipo,
    competencias,
    arquivos,
    empresas: [...new Set(linhas.flatMap(({ empresaId }) => empresaId ?? []))],
    resumo: {
      pessoas: total,
      prontos: vai,
      comAviso: aviso,
      foraDoArquivo: fora,
      naoFecham,
      novos,
      iguais,
      mudaram,
      soIdentificacao,
    },
    pessoas: osPrimeiros(aEnviar(plano)).map(({ id, nome, acao }) => ({ id, nome, acao })),
    foraDoArquivo: osPrimeiros(linhas.filter(({ situacao }) => situacao === 'fora')).map(linha => ({
      nome: linha.recibo.nome,
      motivo: linha.fora[0] ?? '',
    })),
    retirados: osPrimeiros(retirar).map(({ id, nome }) => ({ id, nome })),
  }
}

/**
 * Fourteen digits of date and time, then six random characters. Each byte is reduced below 36, so
 * it yields exactly one base-36 character and the length is fixed.
 */
const novoIdDaImportacao = () =>
  `${soDigitos(agoraEmISO()).slice(0, 14)}-${Array.from(crypto.getRandomValues(new Uint8Array(6)), n => (n % 36).toString(36)).join('')}`

/** A versão, a hora e o autor quem põe é o servidor. As retiradas e o registro vão por último, num pedido só deles. */
export async function enviarImportacao(importacao: Importacao, aoAndar?: (andamento: Andamento) => void) {
  const importacaoId = novoIdDaImportacao()
  const arquivo = importacao.arquivos.join(', ').slice(0, 160)
  const itens = aEnviar(importacao.plano).map(({ id, funcionarioId, empresaId, documento, hash }) => ({
    id,
    corpo: {
      funcionarioId,
      empresaId,
      hash,
      arquivo,
      tipoDaImportacao: importacao.tipo,
      documento: semLogoDaEmpresa(documento),
    },
  }))
  const total = itens.length
  // Adds up what the server says it stored and not what was sent, and the catch below relies on it
  // to tell a clean failure from a partial one.
  let gravados = 0
  aoAndar?.({ feitos: 0, total })
  try {
    for (let i = 0; i < total; i += IMPORTADOS_POR_PEDIDO) {
      const lote = itens.slice(i, i + IMPORTADOS_POR_PEDIDO)
      // No withdrawal travels with the batches: if one fails, nobody has been withdrawn yet.
      gravados += (await importar({ importacaoId, itens: lote, retirar: [] })).gravados
      aoAndar?.({ feitos: gravados, total })
    }
    const retirar = importacao.retirar.map(({ id }) => id)
    const registro = registroDaImportacao(importacao)
    // Sent even when there was nothing to store, so an import in which all is equal still leaves
    // its record.
    const { retirados } = await importar({ importacaoId, itens: [], retirar, registro })
    return { importacaoId, gravados, retirados }
  } catch (erro) {
    // With nothing stored, the original error goes up untouched and callers can still read its
    // code. After that the message gives the progress, which may read "102 de 102" when only the
    // closing request failed.
    if (!gravados) throw erro
    throw new Error(
      `A importação parou no meio: ${gravados} de ${total} já estão gravados. Importe o mesmo arquivo de novo — só o que falta vai. (${erro instanceof Error ? erro.message : erro})`,
    )
  }
}
