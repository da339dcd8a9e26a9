import { COLECAO_RESCISOES, type Rescisao } from '@/afastamentos/rescisao/rescisaoConfirmada'
import { SERVICOS } from '@/cadastro/demonstracao/empresas'
import type { Empresa, Funcionario } from '@/cadastro/tipos'
import type { RubricaDaEmpresa } from '@/convencoes/rubricas/rubricaDaEmpresa'
import { documento, type ParteDaDemonstracao } from '@/data/demonstracao/partes'
import { COLECOES_DO_ESOCIAL } from '../eventos/colecoes'
import { semIndefinidos } from '../eventos/servidor/mesa'
import { chaveDaCorrente } from '../eventos/servidor/rascunhos'
import { rascunhoDaRescisao } from './desligamento/rascunhoDoDesligamento'

/** O desligamento confirmado na empresa que envia ainda espera a aprovação. */
export const parte: ParteDaDemonstracao = {
  depoisDe: ['afastamentos/rescisao', 'esocial/rubricas', 'esocial/admissao'],
  gerar(hoje, acervo) {
    const empresa = acervo<Empresa>('empresas').find(({ id }) => id === SERVICOS)!
    const fichas = acervo<Funcionario>('funcionarios').filter(({ empresaId }) => empresaId === SERVICOS)
    const tabelas = acervo<RubricaDaEmpresa>(COLECOES_DO_ESOCIAL.tabelas).filter(linha => linha.empresaId === SERVICOS)
    return acervo<Rescisao>(COLECAO_RESCISOES).flatMap(({ id, origem, confirmadaEm }) => {
      const ficha = fichas.find(({ rescisaoId }) => rescisaoId === id)
      if (!ficha) return []
      const { fato, ...rascunho } = rascunhoDaRescisao(ficha, empresa, origem, tabelas, hoje)
      return documento(COLECOES_DO_ESOCIAL.eventos, {
        ...semIndefinidos(rascunho),
        id: `S-2299_${id}`,
        codigo: 'S-2299',
        situacao: 'rascunho',
        ambiente: 'falso',
        empresaId: SERVICOS,
        chave: chaveDaCorrente('S-2299', 'falso', SERVICOS, fato),
        versao: 1,
        operacao: 'original',
        criadoEm: confirmadaEm,
      })
    })
  },
}
