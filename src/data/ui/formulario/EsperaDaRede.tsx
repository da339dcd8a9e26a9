import { useEsperaDaRede } from './useEsperaDaRede'

/** No rodapé de uma janela, diz por que ela ainda não salvou. */
export const EsperaDaRede = ({ salvando }: { salvando: boolean }) => (
  <span role="status" className="mr-auto text-sm text-amber-800">
    {useEsperaDaRede(salvando)}
  </span>
)
