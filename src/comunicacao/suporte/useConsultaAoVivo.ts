import type { Consulta } from '@nuvem/cliente/referencias'
import { useMemo } from 'react'
import type { Registro } from '@/data/leituras/colecoes'
import { useConsulta } from '@/data/leituras/ganchos'
import { mensagemDeErro } from '@/sessao/erros/frases'

/** Os pedidos são de todos os ambientes: a consulta se monta inteira aqui, e só de novo quando a chave muda. */
export function useConsultaAoVivo<T extends Registro>(chave: string, montarConsulta: () => Consulta) {
  // biome-ignore lint/correctness/useExhaustiveDependencies: a chave diz tudo o que a consulta tem
  const alvo = useMemo(() => (chave ? montarConsulta() : null), [chave])
  const { data, carregando, erro } = useConsulta<T>(alvo, '[suporte]')
  return { dados: data, carregando, erro: erro && mensagemDeErro(erro) }
}
