/*
 * Requests the generation of one eSocial event, named by its code, for one person. The origem key
 * is left out of the request when the caller gives none.
 */
import { pedirAoEsocial } from '@/cadastro/esocial/pedirAoEsocial'
import type { Funcionario } from '@/cadastro/tipos'
import { referenciaDaPessoa } from '../admissao/contrato'
import type { OrigemDoEvento } from '../tipos'

/**
 * The spread comes before `tipo`, so 'pessoa' wins over any `tipo` inside the person's reference.
 */
export const gerarDaPessoa = (ficha: Funcionario, codigo: string, origem?: OrigemDoEvento) =>
  pedirAoEsocial<typeof import('../eventos/servidor/gerar.acao')>({
    acao: 'gerar',
    empresaId: ficha.empresaId ?? '',
    codigo,
    referencia: { ...referenciaDaPessoa(ficha), tipo: 'pessoa' },
    ...(origem && { origem }),
  })
