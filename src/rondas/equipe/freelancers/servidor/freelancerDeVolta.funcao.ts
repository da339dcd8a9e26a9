import { funcao } from '@nuvem/servidor/funcoes/funcao'
import { z } from 'zod'
import { readmitir } from '@/cadastro/servidor/readmitir'
import { cargoDeFreelancer, vinculoFreelancer } from '@/cadastro/vinculo'
import { hoje } from '@/data/calendario/fuso'
import { atorPode } from '@/sessao/permissoes/ator'
import { leColecaoInteira } from '@/sessao/permissoes/dados'

/** Quem foi empregado e saiu volta por diária, a partir de hoje: os meses de antes continuam a ser de um empregado. */
export default funcao({
  entrada: z.object({
    fichaId: z.string().min(1).max(200),
    empresaId: z.string().max(200),
    tel: z.string().max(40),
    observacoes: z.string().max(500),
  }),
  quem: ator => leColecaoInteira('funcionarios', ator) && atorPode(ator, 'inserir'),
  executar: ({ fichaId, empresaId, tel, observacoes }, contexto) =>
    readmitir(contexto, {
      fichaId,
      admissao: hoje(),
      matricula: '',
      cargo: cargoDeFreelancer,
      salarioCentavos: 0,
      vinculo: vinculoFreelancer,
      ...(empresaId && { empresaId }),
      contato: { ...(tel && { tel }), ...(observacoes && { observacoes }) },
    }),
})
