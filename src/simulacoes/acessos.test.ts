import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { onTestFinished } from 'vitest'
import { podeLerColecao } from '@/data/leituras/portao'
import { povoar, quemPassaAOutro } from './acessos/mundo'
import { type Direitos, quemMudaDeDireitos } from './acessos/pessoas'
import { abrirTentativas } from './acessos/tentativas'
import { simular } from './paraTestes'

const COMECA = '2026-11-18'
/** As que mudam a cada entrada, ou se leem por outra regra. */
const SEM_DONO = new Set(['usuarios', 'grupos', 'logs', 'config'])

/*
 * Quem está dentro muda de papel, de grupos e de limites enquanto trabalha, e os postos, as pessoas e os carros mudam de dono. Cada um
 * tenta de tudo: as listas das telas, o registro de que sabe o id, escrever no que é de outro, os arquivos, as funções do servidor com
 * pedidos ao acaso, os links que manda para fora.
 */
simular({
  nome: 'acessos',
  comeca: COMECA,
  async viver(vida) {
    const { casa, sorte, inteira } = vida
    const registros = await povoar(vida, COMECA)
    const mudarDireitos = quemMudaDeDireitos(vida, registros)
    const passarAOutro = quemPassaAOutro(vida, registros, COMECA)
    const tentar = await abrirTentativas(vida, registros)
    const colecoes = [...registros].flatMap(([nome, dela]) => (dela.size && !SEM_DONO.has(nome) ? nome : []))
    const pessoas = await Promise.all(
      (['Admin', 'RH', 'Financeiro', 'Operacional'] as const).map(async papel => {
        const pagina = await abrirPagina(casa.servidor, papel)
        onTestFinished(() => pagina.fechar())
        return { pagina, uid: casa.servidor.uids[papel] }
      }),
    )
    const abertas = new Map<string, ReturnType<typeof tentar.deixarAberta>>()
    const podem = new Map<string, Direitos>()
    for (let vez = 0; vez < (inteira ? 200 : 40); vez++) {
      const { pagina, uid } = sorte.um(pessoas)
      if (sorte.chance(0.4)) await passarAOutro()
      if (!podem.has(uid) || sorte.chance(0.8)) podem.set(uid, await mudarDireitos(uid))
      const quem = { pagina, ...podem.get(uid)! }
      await abertas.get(uid)?.(quem)
      abertas.delete(uid)
      for (let i = 0; i < 4; i++) await tentar.abrirLista(quem, sorte.um(colecoes))
      for (let i = 0; i < 2; i++) await tentar.mexerNoAlheio(quem, sorte.um(colecoes))
      await tentar.darAOutro(quem, sorte.um(colecoes))
      for (let i = 0; i < 3; i++) await tentar.chamarUmaFuncao(quem)
      await tentar.baixarOAlheio(quem)
      await tentar.mandarUmLink(quem)
      const colecao = sorte.um(colecoes)
      if (podeLerColecao(colecao, quem.ator) === 'assina') abertas.set(uid, tentar.deixarAberta(quem, colecao))
    }
  },
})
