import { AsyncLocalStorage } from 'node:async_hooks'
import { criarNuvem, guardadorNaMemoria, type Nuvem, usarNuvem } from '@nuvem/cliente/nuvem'
import { caminhoDaColecao } from '@nuvem/comum/caminhos'
import { responder } from '@nuvem/comum/consulta'
import type { DoCliente, DoServidor } from '@nuvem/comum/protocolo'
import type { Armazem, Commit } from '@nuvem/servidor/armazem/porta'
import { Banco } from '@nuvem/servidor/banco'
import { AMBIENTE_DE_TESTE, SENHA_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { onTestFinished } from 'vitest'
import { WebSocket } from 'ws'
import type { Dia } from '@/data/calendario/dias'
import type { Sorteio } from '@/data/demonstracao/sorteio'
import { lerAtorAtual, ligarAtor } from '@/sessao/atual'
import type { Ator } from '@/sessao/permissoes/ator'
import { criarPessoa } from '@/sessao/servidor/ambientes'
import type { Vida } from '../paraTestes'

/*
 * Várias pessoas do escritório, cada uma na sua página, ao mesmo tempo. O que mandam espera numa rede lenta, e o acaso diz de quem é a
 * vez de chegar; uma função do servidor para também antes de cada gravação, com tudo já lido. A mesma semente repete a mesma ordem.
 */

type Casa = Vida['casa']

export interface Colega {
  nome: string
  uid: string
  /** A casa como ela a vê: o que os outros acabam de gravar ainda não chegou. */
  casa: Casa
  /** Abre outra vez o que tinha na tela: vê o que há agora. */
  atualizar: () => void
}

interface Pagina extends Colega {
  nuvem: Nuvem
  ator: Ator
  /** O que espera a vez, por ordem. */
  porSair: (() => Promise<void>)[]
  ocupada: boolean
  /** Quantas funções do servidor trabalham para ela. */
  chamadas: number
  /** O passo que se deu parou: respondido, ou à espera de outra vez. */
  parou: () => void
  /** Até que gravação ela já viu. */
  viu: number
}

/** Cada pedido usa o que é da página de quem o faz; o que ninguém destes faz é da página do teste. */
const deQuemAge = <T extends object>(doTeste: T, daPagina: () => T | undefined): T =>
  new Proxy(doTeste, {
    get(_, campo) {
      const dela = daPagina() ?? doTeste
      const valor = Reflect.get(dela, campo, dela)
      return typeof valor === 'function' ? valor.bind(dela) : valor
    },
  })

/** O mesmo armazém, sem o que se gravou depois de `viu`. */
function atrasado(armazem: Armazem, gravadas: readonly Commit[], viu: () => number): Armazem {
  const consultar: Armazem['consultar'] = async consulta => {
    const { colecao } = consulta
    const { seq, docs } = await armazem.consultar({ colecao, filtros: [], ordem: [] })
    const vistos = new Map(docs.map(({ id, versao, texto }) => [id, { id, versao, dados: JSON.parse(texto) }]))
    for (const { ambiente, mudancas } of gravadas.slice(viu()).reverse())
      for (const mudanca of mudancas.toReversed()) {
        if (caminhoDaColecao(ambiente, mudanca.colecao) !== colecao) continue
        if (mudanca.antes) vistos.set(mudanca.id, { id: mudanca.id, versao: 0, dados: mudanca.antes })
        else vistos.delete(mudanca.id)
      }
    const resposta = responder(consulta, vistos.values())
    return { seq, docs: resposta.map(({ id, versao, dados }) => ({ id, versao, texto: JSON.stringify(dados) })) }
  }
  return {
    ...armazem,
    consultar,
    async *fatias(consulta) {
      yield { ...(await consultar(consulta)), fim: true }
    },
    mudancasDesde: async () => null,
  }
}

export async function abrirColegas({ casa, sorte }: Pick<Vida, 'casa'> & { sorte: Sorteio }, nomes: readonly string[]) {
  const { servidor, raiz, pagina } = casa
  const { armazem } = servidor
  const agindo = new AsyncLocalStorage<Pagina>()
  const paginas: Pagina[] = []
  const gravadas: Commit[] = []
  let juntas = false
  onTestFinished(armazem.ouvir(commit => void (commit.ambiente === AMBIENTE_DE_TESTE && gravadas.push(commit))))

  let mudou = () => {}
  const naVez = (dela: Pagina, onde: 'push' | 'unshift', seguir: () => void) => {
    dela.porSair[onde](
      () =>
        new Promise(resolver => {
          dela.parou = resolver
          seguir()
        }),
    )
    mudou()
  }

  // ── a rede de cada uma ──

  function ligar(dela: () => Pagina, url: string) {
    const soquete = new WebSocket(url)
    const mandar = soquete.send.bind(soquete)
    const porResponder = new Set<number>()
    soquete.send = (texto: string) => {
      const mensagem = JSON.parse(texto) as DoCliente
      if (!juntas || mensagem.t !== 'gravar') return mandar(texto)
      naVez(dela(), 'push', () => {
        porResponder.add(mensagem.n)
        mandar(texto)
      })
    }
    soquete.on('message', dados => {
      const mensagem = JSON.parse(String(dados)) as DoServidor
      if ('n' in mensagem && porResponder.delete(mensagem.n)) dela().parou()
    })
    return soquete
  }

  const chamar = globalThis.fetch
  globalThis.fetch = (para, opcoes) => {
    const dela = agindo.getStore()
    if (!juntas || !dela || !String(para).includes('/api/funcoes/')) return chamar(para, opcoes)
    return new Promise((cumprir, recusar) =>
      naVez(dela, 'push', () => {
        dela.chamadas++
        chamar(para, opcoes)
          .then(cumprir, recusar)
          .finally(() => {
            dela.chamadas--
            dela.parou()
          })
      }),
    )
  }
  onTestFinished(() => {
    globalThis.fetch = chamar
  })

  const gravar = armazem.gravar
  armazem.gravar = async (gravacao, opcoes) => {
    const dela = paginas.find(({ uid, chamadas }) => chamadas && uid === opcoes?.autor?.uid)
    if (juntas && dela)
      await new Promise<void>(seguir => {
        naVez(dela, 'unshift', seguir)
        dela.parou()
      })
    return gravar(gravacao, opcoes)
  }

  // ── quem é cada uma ──

  const doTeste = lerAtorAtual()!
  for (const nome of nomes) {
    const email = `${nome.toLowerCase()}@${AMBIENTE_DE_TESTE}.example`
    const perfil = { nome, email, senha: SENHA_DE_TESTE, role: 'Admin' as const }
    const { uid } = await criarPessoa(servidor, AMBIENTE_DE_TESTE, perfil)
    const nuvem = criarNuvem({
      ...{ endereco: servidor.endereco, disco: null, congelar: true },
      guardados: { aparelho: guardadorNaMemoria(), sessao: guardadorNaMemoria() },
      criarSoquete: url => ligar(() => dela, url),
    })
    onTestFinished(() => nuvem.fechar())
    await nuvem.autenticacao.entrar(email, SENHA_DE_TESTE)
    const banco = new Banco(atrasado(armazem, gravadas, () => dela.viu))
    const dela: Pagina = {
      ...{ nome, uid, nuvem, ator: { ...doTeste, uid, nome, email }, porSair: [], ocupada: false, chamadas: 0, viu: 0 },
      parou() {},
      casa: { ...casa, banco, ler: colecao => banco.buscar(`${raiz}/${colecao}`) },
      atualizar() {
        dela.viu = gravadas.length
      },
    }
    paginas.push(dela)
  }
  usarNuvem(deQuemAge(pagina.nuvem, () => agindo.getStore()?.nuvem))
  ligarAtor(deQuemAge(doTeste, () => agindo.getStore()?.ator))
  onTestFinished(() => {
    usarNuvem(undefined)
    ligarAtor(doTeste)
  })

  const parados = async () => {
    while (paginas.some(({ ocupada, porSair }) => ocupada && !porSair.length))
      await new Promise<void>(resolver => {
        mudou = resolver
      })
  }

  return {
    /** Com o relógio a saltar dias, a sessão que se estava a renovar pareceria nova: renova-se outra vez. */
    async passarA(dia: Dia) {
      casa.em(dia, '10:00')
      for (const { autenticacao } of [pagina.nuvem, ...paginas.map(({ nuvem }) => nuvem)])
        for (let vez = 0; vez < 2; vez++) await autenticacao.token(true)
    },

    /** Uma faz tudo, uma coisa depois da outra. */
    async sozinha(tarefas: readonly ((quem: Colega) => Promise<unknown>)[]) {
      const [dela] = paginas as [Pagina]
      for (const fazer of tarefas) {
        dela.atualizar()
        await agindo.run(dela, () => fazer(dela))
        await servidor.gatilhos.esperar()
      }
    },

    /** Cada uma faz a sua ao mesmo tempo que as outras. */
    async juntas(tarefas: readonly ((quem: Colega) => Promise<unknown>)[]) {
      juntas = true
      const feitas = tarefas.map(async (fazer, i) => {
        const dela = paginas[i]!
        dela.atualizar()
        dela.ocupada = true
        await agindo
          .run(dela, () => fazer(dela))
          .finally(() => {
            dela.ocupada = false
            mudou()
          })
      })
      for (;;) {
        await parados()
        const esperam = paginas.filter(({ porSair }) => porSair.length)
        if (!esperam.length) break
        const dela = sorte.um(esperam)
        const antes = gravadas.length
        await dela.porSair.shift()!()
        await servidor.gatilhos.esperar()
        // Quem grava recebe antes da resposta tudo o que os outros gravaram até aí.
        if (gravadas.length > antes) dela.atualizar()
      }
      juntas = false
      await Promise.all(feitas)
    },
  }
}
