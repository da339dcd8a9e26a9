import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { fechaAFolha } from '@/folha/direitos'
import { type Ator, atorPode, cuidaDaPlataforma, leituraDe, temPapel } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { FOLHA } from '@/sessao/permissoes/conjuntos'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { gravaAdesao, gravaContracheque } from './contracheques/regrasDeGravacao'

export const acesso: TabelaDeAcesso<Ator> = {
  '/convencoes': {
    le: quem => quem.isSuperAdmin || leColecaoInteira('convencoes', quem),
    escreve: cuidaDaPlataforma,
  },
  instrumentos: {
    ...leituraDe('instrumentos'),
    escreve: quem => temPapel(quem, ...FOLHA) && atorPode(quem, 'editar'),
  },
  contracheques: {
    ...leituraDe('contracheques'),
    escreve: gravaContracheque,
    indices: [['competencia'], ['funcionarioId', 'competencia']],
  },
  contracheques_adesao: { ...leituraDe('contracheques_adesao'), escreve: gravaAdesao },
  portal_marcas: { ...leituraDe('portal_marcas'), escreve: fechaAFolha },
}

export const config: RegrasDeConfig = {
  contracheques: { le: quem => leColecaoInteira('config', quem), escreve: fechaAFolha },
}
