import { AMBIENTE_DE_TESTE, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { afterAll, vi } from 'vitest'
import type { Dia, Mes } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { calcularMes } from '@/folha/calculo/calcularMes'
import { lerMesDaFolha } from '@/folha/calculo/servidor/mesDaFolha'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'

/** A empresa em que se vive um acontecimento, do dia em que começa em diante: o relógio anda quando se manda. */
export async function abrirCasa(comeca: Dia, papel?: PapelDeTeste) {
  // O relógio tem de correr: a página e o servidor medem com ele o que esperam um do outro.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true })
  afterAll(() => void vi.useRealTimers())
  const em = (dia: Dia, hora = '12:00') => vi.setSystemTime(new Date(`${dia}T${hora}:00-03:00`))
  em(comeca)
  const { servidor, pagina } = await entrarNoAmbienteDeTeste(papel)
  const { banco, gatilhos } = servidor
  const raiz = `orgs/${AMBIENTE_DE_TESTE}`

  return {
    ...{ servidor, pagina, banco, raiz, em },

    /** Como quem guarda um formulário, já com tudo o que o servidor faz a seguir. */
    async gravar(caminho: string, dados: object) {
      await banco.mesclar(`${raiz}/${caminho}`, dados)
      await gatilhos.esperar()
    },

    ler: <T>(colecao: string) => banco.buscar<T & { id: string }>(`${raiz}/${colecao}`),

    rotina: (nome: string) => servidor.rotinas.rodar(nome, AMBIENTE_DE_TESTE, new Date()),

    /** A Prévia do mês, como a tela a calcula hoje. */
    async folha(competencia: Mes, empresaId: string | null = null) {
      return calcularMes(await lerMesDaFolha(banco, AMBIENTE_DE_TESTE, { competencia, empresaId, hoje: hoje() }))
    },
  }
}
