/*
 * Builds the demonstration data that puts each example company in the rehearsal environment with
 * its employer, establishment and lotação tables already sent. Each table goes through the same
 * entry and assembly functions as the real events, then through a simulated government that keeps
 * the resulting documents.
 */
import type { ConfigDoEsocial } from '@/cadastro/esocial/ambiente'
import type { Empresa } from '@/cadastro/tipos'
import { type Acervo, documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { type EntradaDoEmpregador, entradaDoEmpregador, montarS1000 } from '../empregador/empregador'
import { type EntradaDoEstabelecimento, entradaDoEstabelecimento, montarS1005 } from '../empregador/estabelecimento'
import { type EntradaDaLotacao, entradaDaLotacao, lotacoesDaEmpresa, montarS1020 } from '../empregador/lotacao'
import { rascunhoDaTabela } from '../empregador/servidor/rascunhoDaTabela'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { chaveDaCorrente } from '../eventos/servidor/rascunhos'
import type { Rascunho, TipoDeEvento } from '../eventos/servidor/tipoDeEvento'
import { ensaioDosExemplos } from '../servidor/governo/ensaio/ensaioDosExemplos'
import type { EventoEsocial } from '../tipos'

function tabelasNoGoverno(empresa: Empresa, acervo: Acervo) {
  // The example company must have iniValid filled in, as a year and month: 2024-01 gives
  // 2024-01-05T13:00:00.000Z as the moment of sending.
  const competencia = empresa.esocial!.iniValid!
  const em = `${competencia}-05T13:00:00.000Z`
  const ensaio = ensaioDosExemplos(empresa, acervo)
  // The fato is taken out of the draft because it serves only to form the chain key; the rest
  // becomes the event, as version 1 of an inclusion.
  function incluir<E extends object>(
    codigo: string,
    montar: TipoDeEvento<E>['montar'],
    { fato, ...rascunho }: Rascunho<E>,
  ) {
    const evento: EventoEsocial<E> = {
      ...rascunho,
      id: `${codigo}_${empresa.id}`,
      codigo,
      competencia,
      situacao: 'na_fila',
      chave: chaveDaCorrente(codigo, 'falso', empresa.id, fato),
      versao: 1,
      operacao: 'inclusao',
    }
    ensaio.enviar<E>([evento], montar, em)
  }
  const lotacao = entradaDaLotacao(lotacoesDaEmpresa(empresa, [])[0]!, empresa)
  const { codLotacao } = lotacao
  // The employer goes first, since in eSocial the other tables depend on S-1000.
  incluir<EntradaDoEmpregador>('S-1000', montarS1000, rascunhoDaTabela(entradaDoEmpregador(empresa)!, empresa.nome))
  incluir<EntradaDoEstabelecimento>(
    'S-1005',
    montarS1005,
    rascunhoDaTabela(entradaDoEstabelecimento(empresa), empresa.nome),
  )
  incluir<EntradaDaLotacao>(
    'S-1020',
    montarS1020,
    rascunhoDaTabela(lotacao, codLotacao, { tipo: 'lotacao', codLotacao }),
  )
  // Collected last, after the three sendings have filled the rehearsal.
  return [
    documento<ConfigDoEsocial>(COLECOES_DO_ESOCIAL.config, { id: empresa.id, ambiente: 'falso' }),
    ...ensaio.documentos(),
  ]
}

/** As duas empresas no ensaio, com as tabelas aceitas. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['cadastro'],
  gerar: (_, acervo) => acervo<Empresa>('empresas').flatMap(empresa => tabelasNoGoverno(empresa, acervo)),
}
