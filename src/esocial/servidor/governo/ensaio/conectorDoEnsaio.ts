/*
 * Stands in for the government inside the server, behind the same interface as the real connector.
 * Sending parses the batch, loads the stored results its events may need, processes the events and
 * saves the differences; consulting hands over the answers kept in memory. Stored results are
 * keyed by recibo and shared by the establishments of one employer, while the answers last only as
 * long as the connector.
 */
import type { Filtro } from '@nuvem/comum/consulta'
import type { Banco } from '@nuvem/servidor/banco'
import { type EncargosDaEmpresa, encargosDaEmpresa } from '@/cadastro/empresas/encargos'
import { idsDoEmpregador } from '@/cadastro/empresas/mesmoEmpregador'
import type { Empresa } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { agoraEmISO } from '@/data/calendario/fuso'
import { baseDoAmbiente } from '@/data/servidor/baseLegal'
import { lerXml, type NoDoXml, textoDoNo } from '@/data/servidor/governo/lerXml'
import { limparDocumento } from '@/data/texto/documento'
import { COLECOES_DA_FILA, COLECOES_DO_ESOCIAL } from '../../../eventos/colecoes'
import type { ConectorDoEsocial } from '../conector'
import type { Apuracao, TabelasDoEnsaio } from './apuracao'
import {
  eventosDoLote,
  LOTE_PROCESSADO,
  PROTOCOLO_DESCONHECIDO,
  processarEvento,
  protocoloDoEnsaio,
  reciboSuperado,
  respostaDaConsulta,
  respostaDoEnvio,
} from './governoDoEnsaio'

/**
 * If a codigo is repeated, the last line wins.
 */
export const rubricasDoEnsaio = (linhas: readonly RubricaDaEmpresa[]): TabelasDoEnsaio['rubricas'] =>
  new Map(linhas.filter(({ tipo }) => tipo === 'rubrica').map(({ codigo, dados }) => [codigo, dados]))

/**
 * Swaps dots for underscores, so 1.2.345 becomes 1_2_345. Reading the collection reverses the
 * swap, which works only while a recibo has no underscore of its own.
 */
export const idDaApuracao = (recibo: string): string => recibo.replaceAll('.', '_')

async function lerTabelas(banco: Banco, orgId: string, empresa: Empresa): Promise<TabelasDoEnsaio> {
  // A branch reads the tables of its head office as well as its own; for a company without
  // filialDe, the set shrinks to one id.
  const donas = [...new Set([empresa.esocial?.filialDe || empresa.id, empresa.id])]
  const [linhas, parametros, baseLegal] = await Promise.all([
    banco.buscar<RubricaDaEmpresa>(`orgs/${orgId}/${COLECOES_DO_ESOCIAL.tabelas}`, {
      filtros: [['empresaId', 'in', donas]],
    }),
    banco.ler<{ empresas?: EncargosDaEmpresa[] }>(`orgs/${orgId}/config/dp`),
    baseDoAmbiente(banco, orgId),
  ])
  return {
    rubricas: rubricasDoEnsaio(linhas),
    encargos: encargosDaEmpresa([empresa], parametros, empresa.id),
    baseLegal,
  }
}

/** Um pagamento precisa das remunerações da pessoa; um fechamento, de tudo o que é do período. */
function oQueLembrar(evento: NoDoXml): Filtro[] {
  if (evento.localName === 'evtPgtos') return [['cpf', '==', textoDoNo(evento, 'cpfBenef')]]
  return evento.localName === 'evtFechaEvPer' ? [['perApur', '==', textoDoNo(evento, 'perApur')]] : []
}

/** Nada sai do servidor e nada é assinado. A resposta espera na memória: perdida, a fila manda o lote de novo. */
export async function conectorDoEnsaio(banco: Banco, orgId: string, empresa: Empresa): Promise<ConectorDoEsocial> {
  const colecao = `orgs/${orgId}/${COLECOES_DA_FILA.ensaio}` as const
  const tabelas = await lerTabelas(banco, orgId, empresa)
  const cnpj = limparDocumento(empresa.cnpj)
  const respostas = new Map<string, string[]>()

  async function processar(eventos: NoDoXml[]): Promise<string[]> {
    const apuracoes = new Map<string, Apuracao>()
    const empresas = await banco.buscar<Empresa>(`orgs/${orgId}/empresas`)
    for (const filtro of eventos.flatMap(oQueLembrar)) {
      // Para o governo, o que outro estabelecimento do CNPJ mandou é do mesmo empregador.
      const filtros: Filtro[] = [['empresaId', 'in', idsDoEmpregador(empresas, empresa.id)], filtro]
      for (const guardada of await banco.buscar<Apuracao>(colecao, { filtros }))
        apuracoes.set(guardada.id.replaceAll('_', '.'), guardada)
    }
    // An event that replaces or excludes another names the old recibo. Its result is loaded here
    // because the filters above may not reach it, and a result that was never loaded could not be
    // deleted below.
    for (const recibo of eventos.map(reciboSuperado).filter(Boolean)) {
      const guardada = await banco.ler<Apuracao>(`${colecao}/${idDaApuracao(recibo)}`)
      if (guardada) apuracoes.set(recibo, guardada)
    }
    // Remembers what was loaded, since processing adds to and removes from the same map.
    // Afterwards, a recibo that vanished is deleted and a new one is written; one present both
    // before and after is not written again.
    const antes = new Set(apuracoes.keys())
    // Events run in batch order over one map, so each sees the results left by those before it.
    const retornos = eventos.map(evento => processarEvento(evento, cnpj, { ...tabelas, apuracoes }, agoraEmISO()))
    const lote = banco.lote()
    for (const recibo of antes) if (!apuracoes.has(recibo)) lote.apagar(`${colecao}/${idDaApuracao(recibo)}`)
    for (const [recibo, apuracao] of apuracoes)
      if (!antes.has(recibo)) lote.gravar(`${colecao}/${idDaApuracao(recibo)}`, { ...apuracao, empresaId: empresa.id })
    await banco.escrever(lote)
    return retornos
  }

  return {
    transmissor: cnpj,
    assinar: xml => xml,
    async enviar(lote) {
      const protocolo = protocoloDoEnsaio(lote)
      // The answers are kept only after processar has saved its results, so a failed write leaves
      // no protocol to consult.
      respostas.set(protocolo, await processar(eventosDoLote(lerXml(lote))))
      return respostaDoEnvio(201, 'Lote recebido com sucesso (ensaio).', protocolo)
    },
    async consultar(protocolo) {
      const eventos = respostas.get(protocolo)
      // An answer can be collected once; consulting the same protocol again reports it as unknown.
      respostas.delete(protocolo)
      return respostaDaConsulta(eventos ? LOTE_PROCESSADO : PROTOCOLO_DESCONHECIDO, eventos)
    },
  }
}
