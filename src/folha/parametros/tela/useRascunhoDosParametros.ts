import { useMemo, useState } from 'react'
import { usePerfisASalvar } from '@/beneficios/perfis/useRemocaoDePerfis'
import { useToast } from '@/data/ui/avisos/toasts'
import { motivoDoErro } from '@/sessao/erros/frases'
import { type ParametrosDoDp, useParametrosDP } from '../../parametros'
import { comAsMudancas, type MudancasDosParametros, semOQueJaVale } from '../rascunho'

export interface PropsDaAba {
  /** O que está guardado agora, com as mudanças por cima. */
  form: ParametrosDoDp
  /** De um mapa basta mandar as chaves que mudam; uma lista vai inteira. */
  mudar: (mudancas: MudancasDosParametros) => void
}

export function useRascunhoDosParametros() {
  const notify = useToast()
  const { config, loading, erro, salvar: gravar } = useParametrosDP()
  const [mudancas, setMudancas] = useState<MudancasDosParametros>({})
  const [salvando, setSalvando] = useState(false)
  const form = useMemo(() => comAsMudancas(config, mudancas), [config, mudancas])
  const perfisASalvar = usePerfisASalvar(config.perfis, mudancas.perfis)

  async function salvar() {
    setSalvando(true)
    try {
      await gravar({ ...mudancas, ...(await perfisASalvar()) })
      setMudancas(agora => (agora === mudancas ? {} : semOQueJaVale(agora, form)))
      notify('Parâmetros salvos.')
    } catch (falha) {
      notify(`Não salvei os parâmetros: ${motivoDoErro(falha)}`, 'error')
    } finally {
      setSalvando(false)
    }
  }

  return {
    ...{ form, loading, erro, salvando, salvar },
    alterado: Object.keys(mudancas).length > 0,
    mudar: (novas: MudancasDosParametros) => setMudancas(antes => semOQueJaVale(comAsMudancas(antes, novas), config)),
    descartar: () => setMudancas({}),
  }
}
