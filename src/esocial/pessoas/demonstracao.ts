/*
 * Makes the demonstration's S-2299 events, from the confirmed rescissions already in the
 * collection. Each rescission is matched to its ficha and company, turned into an original draft
 * and put through the rehearsal, whose documents are the result. The parts named in depoisDe must
 * come first, because their records are read here.
 */
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { diaNoFuso } from '@/data/calendario/fuso'
import type { ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { mapaPorId } from '@/data/empresa/mapaPorId'
import { COLECAO_RESCISOES, type Rescisao } from '@/folha/rescisao/rescisaoConfirmada'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { chaveDaCorrente } from '../eventos/servidor/rascunhos'
import { ensaioDosExemplos } from '../servidor/governo/ensaio/ensaioDosExemplos'
import type { EventoEsocial } from '../tipos'
import type { EntradaDoDesligamento } from './desligamento/desligamento'
import { montarS2299 } from './desligamento/montarS2299'
import { rascunhoDaRescisao } from './desligamento/rascunhoDoDesligamento'

/** O desligamento confirmado foi ao governo no mesmo dia. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['afastamentos/rescisao', 'esocial/rubricas', 'esocial/admissao'],
  gerar(_, acervo) {
    const empresas = mapaPorId(acervo<Empresa>('empresas'))
    const fichas = acervo<Funcionario>('funcionarios')
    return acervo<Rescisao>(COLECAO_RESCISOES).flatMap(({ id, origem, confirmadaEm }) => {
      const ficha = fichas.find(({ rescisaoId }) => rescisaoId === id)
      const empresa = empresas.get(ficha?.empresaId ?? '')
      // A rescission whose ficha or company is not found gives an empty list, which flatMap drops.
      if (!ficha || !empresa) return []
      const tabelas = acervo<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas).filter(
        ({ empresaId }) => empresaId === empresa.id,
      )
      // fato is taken out of the draft because it serves only to build the chave below.
      const { fato, ...rascunho } = rascunhoDaRescisao(ficha, empresa, origem, tabelas, diaNoFuso(confirmadaEm))
      const evento: EventoEsocial<EntradaDoDesligamento> = {
        ...rascunho,
        id: `S-2299_${id}`,
        codigo: 'S-2299',
        situacao: 'rascunho',
        chave: chaveDaCorrente('S-2299', 'falso', empresa.id, fato),
        versao: 1,
        operacao: 'original',
      }
      // Each rescission gets a rehearsal of its own, so documentos() is read once per rescission,
      // after its single event was sent.
      const ensaio = ensaioDosExemplos(empresa, acervo)
      ensaio.enviar([evento], montarS2299, confirmadaEm)
      return ensaio.documentos()
    })
  },
}
