import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { primeiraReadmissao } from '@/cadastro/readmissao'
import { lerFicha } from '@/cadastro/servidor/fichas'
import { readmitir } from '@/cadastro/servidor/readmitir'
import { dataDaSaida } from '@/cadastro/situacaoDaPessoa'
import { cargoDeFreelancer, vinculoFreelancer } from '@/cadastro/vinculo'
import { hoje } from '@/data/calendario/fuso'
import { umId } from '@/data/servidor/umId'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

/**
 * Quem foi empregado e saiu volta por diária: os meses de antes continuam a ser de um empregado. Volta desde o primeiro dia em que
 * podia, e não de hoje: muitas vezes só se cadastra depois do sábado que veio cobrir, e que se lhe deve.
 */
export default funcao({
  entrada: z.object({
    fichaId: umId,
    empresaId: z.string().max(200),
    tel: z.string().max(40),
    observacoes: z.string().max(500),
  }),
  quem: ator => leColecaoInteira('funcionarios', ator) && atorPode(ator, 'inserir'),
  async executar({ fichaId, empresaId, tel, observacoes }, contexto) {
    const saida = dataDaSaida((await lerFicha(contexto, fichaId)) ?? {})
    const admissao = [hoje(), saida ? primeiraReadmissao(saida) : ''].filter(Boolean).sort()[0]!
    return readmitir(contexto, {
      fichaId,
      admissao,
      matricula: '',
      cargo: cargoDeFreelancer,
      salarioCentavos: 0,
      vinculo: vinculoFreelancer,
      ...(empresaId && { empresaId }),
      contato: { ...(tel && { tel }), ...(observacoes && { observacoes }) },
    })
  },
})
