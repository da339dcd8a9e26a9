import { useMemo } from 'react'
import { useDoc } from '@/data/leituras/ganchos'
import { lerServicosFiscais } from './lerServicosFiscais'

/** Enquanto o documento não existe, ou não chegou, `config` é o padrão. */
export function useServicosFiscais() {
  const { data, carregando, erro, semCopia } = useDoc('config', 'servicos_fiscais')
  const config = useMemo(() => lerServicosFiscais(data), [data])
  return { config, existe: !!data, carregando, erro, ilegivel: !!(erro || semCopia) }
}
