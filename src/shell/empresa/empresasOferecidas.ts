import { type ComPassado, tudoOQueValeu } from '@/data/passado/passado'
import { compararTexto } from '@/data/texto/basico'
import type { EmpresaDoCabecalho } from '@/sessao/empresa'

/**
 * As que se escolhem no cabeçalho. A que foi desativada fica no fim da lista: ainda pode ter uma folha por fechar e faturas por
 * receber. A que nunca esteve ativa não tem nada.
 */
export const empresasOferecidas = <E extends EmpresaDoCabecalho & ComPassado>(empresas: readonly E[]): E[] =>
  empresas
    .filter(empresa => tudoOQueValeu(empresa, 'ativo').some(ativo => ativo !== false))
    .sort((a, b) => Number(a.ativo === false) - Number(b.ativo === false) || compararTexto(a.nome, b.nome))
