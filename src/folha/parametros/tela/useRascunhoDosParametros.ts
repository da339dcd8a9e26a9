/*
 * Holds unsaved edits to the parameters as a set of changes plus the config they were made over,
 * and derives form by laying the changes still current over the live config. mudar and descartar
 * replace that draft. salvar asks from when the values hold, writes them, and only then removes
 * the dropped profiles and tarifas.
 */
import { useMemo, useState } from 'react'
import { separarOsRemovidos } from '@/beneficios/perfis/remocao'
import { removerPerfil } from '@/beneficios/perfis/useRemocaoDePerfis'
import { removerTarifa } from '@/beneficios/transporte/tela/useRemocaoDeTarifa'
import { registrosDe } from '@/beneficios/transporte/valeTransporte'
import { type ParametrosDoDp, useParametrosDP } from '@/cadastro/parametros'
import {
  baseDasMudancas,
  comAsMudancas,
  type MudancasDosParametros,
  mudancasEmDia,
  type Rascunho,
  semOQueJaVale,
} from '@/cadastro/parametros/rascunho'
import { useGravacao } from '@/data/ui/avisos/useGravacao'
import { motivoDoErro } from '@/sessao/erros/frases'
import { perguntarDesdeQuandoValem } from './desdeQuandoValem'

export interface PropsDaAba {
  /** O que está guardado agora, com as mudanças por cima. */
  form: ParametrosDoDp
  /** De um mapa basta mandar as chaves que mudam; uma lista vai inteira. */
  mudar: (mudancas: MudancasDosParametros) => void
}

export function useRascunhoDosParametros() {
  const { gravar: contando, gravando: salvando } = useGravacao({ frase: falha => (falha as Error).message })
  const { config, carregando, erro, salvar: gravar } = useParametrosDP()
  const [rascunho, setRascunho] = useState<Rascunho>({ mudancas: {}, sobre: config })
  const mudancas = useMemo(() => mudancasEmDia(rascunho, config), [rascunho, config])
  const form = useMemo(() => comAsMudancas(config, mudancas), [config, mudancas])

  async function salvar() {
    // A falsy answer ends the save with nothing written and the draft untouched.
    const datadas = await perguntarDesdeQuandoValem(mudancas, config)
    if (!datadas) return
    const perfis = separarOsRemovidos(registrosDe(config.perfis), registrosDe(datadas.perfis ?? form.perfis))
    const tarifas = separarOsRemovidos(registrosDe(config.tarifasVT), registrosDe(datadas.tarifasVT ?? form.tarifasVT))
    let oQueFalhou = 'Não salvei os parâmetros'
    const gravarTudo = async () => {
      // A list is sent only when the draft touched it, and then it replaces the one in datadas.
      const listas = {
        ...(mudancas.perfis && { perfis: perfis.lista }),
        ...(mudancas.tarifasVT && { tarifasVT: tarifas.lista }),
      }
      await gravar({ ...datadas, ...listas }, baseDasMudancas(rascunho, config))
      // Tracks the stage reached, so a failure past this point tells the user the parameters were
      // already saved.
      oQueFalhou = 'Salvei os parâmetros, mas não removi o perfil'
      for (const { id } of perfis.removidos) await removerPerfil({ perfilId: id })
      oQueFalhou = 'Salvei os parâmetros, mas não removi a tarifa'
      for (const { id } of tarifas.removidos) await removerTarifa({ tarifaId: id })
      // The draft is still the same object only if nobody edited during the save, and then it
      // empties. Otherwise the newer edits stay, minus what form has just made current.
      setRascunho(agora => ({
        mudancas: agora === rascunho ? {} : semOQueJaVale(agora.mudancas, form),
        sobre: comAsMudancas(agora.sobre, mudancas),
      }))
      return 'Parâmetros salvos.'
    }
    await contando(() =>
      gravarTudo().catch(falha => {
        throw new Error(`${oQueFalhou}: ${motivoDoErro(falha)}`, { cause: falha })
      }),
    )
  }

  const mudar = (novas: MudancasDosParametros) =>
    setRascunho(antes => ({
      mudancas: semOQueJaVale(comAsMudancas(mudancasEmDia(antes, config), novas), config),
      sobre: baseDasMudancas(antes, config),
    }))

  return {
    form,
    carregando,
    erro,
    salvando,
    salvar,
    mudar,
    alterado: Object.keys(mudancas).length > 0,
    descartar: () => setRascunho({ mudancas: {}, sobre: config }),
  }
}
