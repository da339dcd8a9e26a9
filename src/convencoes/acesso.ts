/*
 * Maps each collection path to the functions that decide who reads and writes it, and does the
 * same for one configuration entry. The write rules for unions, instruments and the configuration
 * entry come from `regrasDeGravacao`.
 */
import type { TabelaDeAcesso } from '@nuvem/comum/acesso'
import { type Ator, cuidaDaPlataforma, leituraDe } from '@/sessao/permissoes/ator'
import type { RegrasDeConfig } from '@/sessao/permissoes/config'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import { gravaChavesDaRegua, gravaInstrumento, gravaSindicato } from './regua/regrasDeGravacao'

/**
 * Where `leituraDe` is spread, `escreve` comes after it and so prevails if both define it.
 */
export const acesso: TabelaDeAcesso<Ator> = {
  '/convencoes': {
    // A super admin passes without the whole-collection permission.
    le: quem => quem.isSuperAdmin || leColecaoInteira('convencoes', quem),
    escreve: cuidaDaPlataforma,
  },
  sindicatos: { ...leituraDe('sindicatos'), escreve: gravaSindicato },
  instrumentos: {
    ...leituraDe('instrumentos'),
    escreve: gravaInstrumento,
    // Em branco é ninguém: quem deixa um instrumento por outro entra no segundo no dia em que sai do primeiro.
    lembra: {
      porDia: { empresaIds: false, anexos: false, postosQueEscolheram: false, apagada: false },
      porPartes: { empresaIds: '', anexos: 'empresaId', postosQueEscolheram: '' },
    },
  },
}

export const config: RegrasDeConfig = {
  'dp.enquadramentoSindical': { escreve: gravaChavesDaRegua },
}
