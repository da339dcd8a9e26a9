/*
 * Turns notes into CSV rows, with one column per key and amounts passed through `centavosParaCsv`.
 * Names of companies come from `nomes`, while the rest comes mainly from the note itself.
 */
import { diaNoFuso } from '@/data/calendario/fuso'
import { centavosParaCsv, type LinhaDeCsv } from '@/data/csv/csv'
import { documentoFormatado } from '@/data/texto/documento'
import type { NotaFiscalServico } from '../tipos'
import type { NomesDasNotas } from './filtrosDasNotas'
import { ROTULO_DA_SITUACAO } from './situacaoDaNota'

const simOuNao = (sim: boolean) => (sim ? 'sim' : 'não')

/**
 * Every row carries the same keys, with '' where the note has no value, so the columns stay
 * aligned. The customer's name saved on the note wins over the one in `nomes`, which serves only
 * when the note has none.
 */
export const linhasCsvDasNotas = (notas: readonly NotaFiscalServico[], nomes: NomesDasNotas): LinhaDeCsv[] =>
  notas.map(({ tomador, servico, valores, motivoRejeicao, ...nota }) => ({
    'NFS-e': nota.numeroNfse ?? '',
    DPS: nota.numeroDps,
    Série: nota.serie,
    Situação: ROTULO_DA_SITUACAO[nota.situacao],
    Simulada: simOuNao(nota.simulada),
    Empresa: nomes.nomeDaEmpresa(nota.empresaId) ?? '',
    Tomador: tomador.nome || nomes.nomeDoCliente(nota.clienteId) || '',
    'Documento do tomador': documentoFormatado(tomador.documento, 'PF').texto,
    Competência: nota.competencia,
    'Município da prestação': servico.municipioPrestacaoNome,
    'Item LC 116': servico.itemLc116,
    'Valor do serviço': centavosParaCsv(valores.servicoCentavos),
    ISS: centavosParaCsv(valores.issCentavos),
    'ISS retido': simOuNao(valores.issRetido),
    'Total retido': centavosParaCsv(valores.totalRetidoCentavos),
    Líquido: centavosParaCsv(valores.liquidoCentavos),
    // Sem o apóstrofo, a planilha lê os 50 algarismos como um número, e só guarda os primeiros 15.
    'Chave de acesso': nota.chaveAcesso ? `'${nota.chaveAcesso}` : '',
    'Criada em': diaNoFuso(nota.criadaEm),
    'Autorizada em': diaNoFuso(nota.autorizadaEm),
    'Motivo (rejeição)': motivoRejeicao ? `${motivoRejeicao.codigo} — ${motivoRejeicao.texto}` : '',
  }))
