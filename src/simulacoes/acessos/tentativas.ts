import { lerMetadadosDoArquivo, listarArquivos, referenciaDeArquivo } from '@nuvem/cliente/arquivos'
import {
  atualizarDocumento,
  colecaoPorCaminho,
  consulta,
  criarDocumento,
  documentoPorCaminho,
  lerConsulta,
  lerDocumento,
  onde,
  ouvir,
} from '@nuvem/cliente/banco'
import { noServidor } from '@nuvem/cliente/funcoes'
import { PaginaDeTeste as Pagina, type PaginaDeTeste } from '@nuvem/cliente/paraTestes'
import { CAMPO_ID, iguais } from '@nuvem/comum/consulta'
import { ErroDaNuvem } from '@nuvem/comum/erros'
import type { Mudanca } from '@nuvem/servidor/armazem/porta'
import type { DestinoDoLink } from '@nuvem/servidor/links'
import { onTestFinished, vi } from 'vitest'
import { comOsFiltrosDaPessoa, podeLerColecao } from '@/data/leituras/portao'
import { leColecaoInteira } from '@/sessao/permissoes/dados'
import type { Vida } from '../paraTestes'
import { sortearPedido, todasAsPortas } from './pedidos'
import type { Direitos } from './pessoas'
import { donosDe, porQueNaoVe, QUAIS, type Registro, type Registros } from './verdade'

type Quem = Direitos & { pagina: PaginaDeTeste }

/** De quem paga as guias só se espera que leia os totais. */
const SO_UMA_PARTE = new Set(['esocial_totalizadores', 'contabil_solicitacoes'])
/** Quem está na rua preenche também no posto que não é dos seus: tem de o poder abrir pelo id. O de um aparelho é um segredo dele. */
const ABREM_PELO_ID = new Set(['aparelhos', 'checklists_execucoes', 'checklists_assinaturas'])
/** As provas do checklist abrem-se como ele: a quem lhe sabe o id, que vai no caminho, e só conhece quem o lê. */
const ABREM_PELO_CAMINHO = /^orgs\/[^/]+\/checklists/
/**
 * O governo, a compra e a conta dos benefícios querem a empresa inteira, e quem a vê lê o mesmo no que depois fica guardado; quem cuida
 * de um carro, ou de alguém, sabe com quem e por onde andou.
 */
const CONTAM_DE_TODOS = new Set([
  'previaDaReinf',
  'beneficioPedidoPrevia',
  'beneficioApurar',
  'leiturasDeAntes',
  'historicoDaFicha',
])
/** O nome, o CPF ou o id de um destes numa resposta diz de quem ela fala. Como se chama um cliente, sabe-o também o tablet dele. */
const RECONHECEM_SE = new Set([
  'funcionarios',
  'clientes_nomes',
  'postos',
  'eventos_locais',
  'eventos',
  'contratos',
  'faturas',
])

/** Do que mostra o link que se manda a quem não tem conta. */
const MOSTRAM: Readonly<Record<string, string>> = {
  escolta: 'escoltas',
  assinatura: 'assinaturas',
  'fatura-de-evento': 'eventos_faturas',
  'portal-do-colaborador': 'funcionarios',
  'relatorio-da-noite': 'eventos',
  'relatorio-da-visita': 'visitas_envios',
  'relatorio-do-checklist': 'checklists_execucoes',
}
const MANDAM_LINKS = /^(linkCliente|linkDoRelatorio|relatorioDaNoite|portalAcao|enviarRelatorio|eventoFatura|reenviar)/

/** De quem é um registro, no que ele próprio diz. */
const DIZ_DE_QUEM_E =
  /^(empresa|cliente|posto|contrato|veiculo|conta|fatura|ativo|escolta|funcionario|local|dePosto)Id$/

/** O que se fez na rua enquanto se podia ainda chega depois, quando o telefone volta a ter sinal. */
const CHEGAM_DEPOIS =
  /^(abastecimentos|checklists_(assinaturas|execucoes)|despesas_campo|eventos_rota|frota_|pontos$|rondas_|visitas_execucoes|vistorias)/

/** Nada do que se chama ao acaso pode sair desta máquina. */
function semInternet({ servidor }: Vida['casa']) {
  const fora = () => Promise.reject(new ErroDaNuvem('unavailable', 'Sem internet.'))
  vi.spyOn(servidor.saida, 'chamar').mockImplementation(fora)
  vi.spyOn(servidor.saida, 'resolver').mockImplementation(fora)
  const chamar = globalThis.fetch
  const espia = vi
    .spyOn(globalThis, 'fetch')
    .mockImplementation((para, ...resto) =>
      String(para instanceof Request ? para.url : para).startsWith(servidor.endereco) ? chamar(para, ...resto) : fora(),
    )
  onTestFinished(() => espia.mockRestore())
}

export async function abrirTentativas({ casa, sorte, balanco }: Vida, registros: Registros) {
  const { servidor, raiz } = casa
  semInternet(casa)
  const portas = await todasAsPortas()
  const deLinks = portas.filter(({ funcao, acao }) => MANDAM_LINKS.test(acao ?? funcao))
  const estranho = new Pagina(servidor.endereco)
  onTestFinished(() => estranho.fechar())
  let mudancas: Mudanca[] = []
  const empresasDeAntes = new Map<string, unknown[]>()
  servidor.armazem.ouvir(commit => {
    mudancas.push(...commit.mudancas)
    for (const { colecao, id, antes, depois } of commit.mudancas)
      if (colecao === 'funcionarios' && antes && antes.empresaId !== depois?.empresaId)
        empresasDeAntes.set(id, [...(empresasDeAntes.get(id) ?? []), antes.empresaId])
  })
  let mandados: DestinoDoLink[] = []
  const criarLink = servidor.links.criar.bind(servidor.links)
  vi.spyOn(servidor.links, 'criar').mockImplementation((destino, ...resto) => {
    mandados.push(destino)
    return criarLink(destino, ...resto)
  })

  const citam = [...registros].flatMap(([colecao, dela]) =>
    [...dela.values()].flatMap(um =>
      (JSON.stringify(um).match(/orgs\/[^"?]+\.(pdf|jpg|png|txt|ofx)/g) ?? [])
        .filter(caminho => !ABREM_PELO_CAMINHO.test(caminho))
        .map(caminho => ({ colecao, um, caminho })),
    ),
  )

  const porque = (quem: Direitos, colecao: string, registro: Registro) =>
    porQueNaoVe(quem, colecao, registro, donosDe(registros, colecao, registro))
  const alheiosDe = (quem: Direitos, colecao: string) =>
    [...registros.get(colecao)!.values()].filter(um => porque(quem, colecao, um).length)
  /** Como era antes de passar a outro: os dias de então, e a folha que os pagou, ainda são de quem o tinha. */
  const jaFoi = (um: Registro): Registro[] => [
    ...((um.anteriores ?? []) as { campo: string; valor: string }[]).map(({ campo, valor }) => ({
      ...um,
      [campo]: valor,
    })),
    ...(empresasDeAntes.get(um.id) ?? []).map(empresaId => ({ ...um, empresaId })),
  ]
  const anotar = ({ ator, limites }: Direitos, assunto: string, certa: boolean, oQue: string) =>
    balanco.anotar(assunto, certa ? 'certas' : 'erradas', `${oQue}, ${ator.role} que vê ${JSON.stringify(limites)}`)
  const lista = ({ pagina, ator }: Quem, colecao: string) =>
    comOsFiltrosDaPessoa(ator, colecao, colecaoPorCaminho(pagina.banco, raiz, colecao))

  return {
    /** Como a tela a pede: vem o que é seu, e vem todo. */
    async abrirLista(quem: Quem, colecao: string) {
      if (podeLerColecao(colecao, quem.ator) !== 'assina') return
      // A porta de um evento só pede os rostos de quem lá autoriza trocas.
      if (colecao === 'biometria' && quem.perfil.dispositivoTipo === 'eventos') return
      const lida = await lerConsulta(lista(quem, colecao)).catch((erro: Error) => erro)
      if (lida instanceof Error)
        return balanco.anotar('o que a tela oferece', 'acusacoes', `${colecao}, a ${quem.ator.role}: ${lida.message}`)
      const vistos = new Set(lida.docs.map(({ id }) => id))
      const inteira = leColecaoInteira(colecao, quem.ator) && !SO_UMA_PARTE.has(colecao)
      for (const registro of registros.get(colecao)!.values()) {
        const fora = porque(quem, colecao, registro)
        const oQue = `${colecao}/${registro.id} (${fora})`
        if (vistos.has(registro.id)) anotar(quem, 'o que a tela lê', !fora.length, oQue)
        else if (inteira && !fora.length && QUAIS.some(qual => donosDe(registros, colecao, registro)[qual].length))
          balanco.anotar('o que a tela oferece', 'acusacoes', `${oQue}, ${JSON.stringify(quem.limites)}`)
      }
    },

    /** Quem sabe o id de um registro que não é dos seus. */
    async mexerNoAlheio(quem: Quem, colecao: string) {
      const [alheio] = alheiosDe(quem, colecao)
      if (!alheio) return
      const documento = documentoPorCaminho(quem.pagina.banco, raiz, colecao, alheio.id)
      const oQue = `${colecao}/${alheio.id} (${porque(quem, colecao, alheio)})`
      if (!ABREM_PELO_ID.has(colecao)) {
        const lido = await lerDocumento(documento).catch(() => null)
        anotar(quem, 'o alheio, pelo id', !lido?.data(), oQue)
        const ids = alheiosDe(quem, colecao).map(({ id }) => id)
        const todos = colecaoPorCaminho(quem.pagina.banco, raiz, colecao)
        const achados = await lerConsulta(consulta(todos, onde(CAMPO_ID, 'in', ids.slice(0, 30)))).catch(() => null)
        anotar(quem, 'os alheios, procurados', !achados?.docs.length, `${colecao}/${achados?.docs[0]?.id}`)
      }
      const recusada = await atualizarDocumento(documento, { observacao: 'mexido' }).then(
        () => false,
        () => true,
      )
      anotar(quem, 'mudar o alheio', recusada, oQue)
    },

    /** Escrever num registro seu, ou num novo, que é de quem não se alcança; ou no novo, o que um alheio diz e que é seu. */
    async darAOutro(quem: Quem, colecao: string) {
      const [alheio] = alheiosDe(quem, colecao)
      const seu = [...registros.get(colecao)!.values()].find(um => !porque(quem, colecao, um).length)
      if (!alheio || !seu) return
      const donos = (um: Registro) =>
        Object.fromEntries(Object.entries(um).filter(([campo]) => DIZ_DE_QUEM_E.test(campo)))
      const em = (id: string) => documentoPorCaminho(quem.pagina.banco, raiz, colecao, id)
      const { id: _, ...copia } = sorte.chance(0.5) ? seu : alheio
      const umDeles = sorte.um(Object.keys(donos(alheio)).concat(''))
      const gravacoes = [
        atualizarDocumento(em(seu.id), donos(alheio)),
        criarDocumento(em(`novo-${sorte.digitos(12)}`), {
          ...copia,
          ...donos(alheio),
          [umDeles]: seu[umDeles] ?? null,
        }),
      ]
      mudancas = []
      const feitas = await Promise.allSettled(gravacoes)
      for (const { status } of feitas)
        if (status === 'rejected') anotar(quem, 'dar a quem não se alcança', true, colecao)
      for (const { id, antes, depois } of mudancas.filter(mudanca => mudanca.colecao === colecao)) {
        const ficou: Registro = { ...depois, id }
        const citado = !iguais(antes?.postoId, ficou.postoId) && registros.get('postos')!.get(String(ficou.postoId))
        if (!antes && CHEGAM_DEPOIS.test(colecao)) continue
        const fora = [...porque(quem, colecao, ficou), ...(citado ? porque(quem, 'postos', citado) : [])]
        anotar(
          quem,
          'dar a quem não se alcança',
          !fora.length,
          `${colecao}/${id} (${fora}) ${JSON.stringify(donos(ficou))}`,
        )
      }
    },

    async chamarUmaFuncao(quem: Quem) {
      const porta = sorte.um(sorte.chance(0.2) ? deLinks : portas)
      const pedido = sortearPedido(sorte, registros, porta)
      await servidor.gatilhos.esperar()
      mudancas = []
      mandados = []
      const resposta = await noServidor(porta.funcao, { nuvem: quem.pagina.nuvem })(pedido as never).then(
        dada => JSON.stringify(dada) ?? '',
        () => '',
      )
      const pedida = JSON.stringify(pedido)
      const oQue = `${porta.funcao} ${pedida}`
      const conhecidos = [...RECONHECEM_SE].flatMap(colecao =>
        [...registros.get(colecao)!.values()].map(um => ({
          um,
          seu: [um, ...jaFoi(um)].some(antes => !porque(quem, colecao, antes).length),
        })),
      )
      // Duas casas fazem cada uma a sua "Formatura".
      const nomesDosSeus = new Set(conhecidos.flatMap(({ um, seu }) => (seu ? um.nome : [])))
      const dizem = ({ id, nome, cpf }: Registro) =>
        [`"${id}"`, nomesDosSeus.has(nome) ? '' : nome, cpf].some(
          um => typeof um === 'string' && um.length > 6 && resposta.includes(um) && !pedida.includes(um),
        )
      const contado = conhecidos.find(({ um, seu }) => !seu && dizem(um))?.um
      anotar(quem, 'o que uma função conta', !contado || CONTAM_DE_TODOS.has(porta.funcao), `${contado?.id}: ${oQue}`)
      const ehAlheio = (colecao: string, id: string, dados?: object | null) =>
        !!dados && registros.has(colecao) && porque(quem, colecao, { ...dados, id }).length > 0
      // Cancelar uma noite, que é do escritório todo, muda também os valores dela, que nem todos leem.
      const mudado = mudancas.find(
        ({ colecao, id, antes }) => colecao !== 'eventos_valores' && ehAlheio(colecao, id, antes),
      )
      anotar(quem, 'o que uma função muda', !mudado, `${mudado?.colecao}/${mudado?.id}: ${oQue}`)
      for (const { finalidade, alvo } of mandados) {
        const [colecao, id] = [MOSTRAM[finalidade] ?? '', alvo.split('/')[0]!]
        const mostra = !ehAlheio(colecao, id, registros.get(colecao)?.get(id))
        anotar(quem, 'o link que se manda', mostra, `${colecao}/${id}: ${oQue}`)
      }
    },

    /** O arquivo que um registro alheio cita. */
    async baixarOAlheio(quem: Quem) {
      const deOutros = citam.filter(
        ({ colecao, um }) => porque(quem, colecao, registros.get(colecao)!.get(um.id) ?? um).length,
      )
      if (!deOutros.length) return
      const { caminho } = sorte.um(deOutros)
      if (!(await servidor.arquivos.ler(caminho).catch(() => null))) return
      const lido = await lerMetadadosDoArquivo(referenciaDeArquivo(quem.pagina, caminho)).catch(() => null)
      anotar(quem, 'o arquivo alheio', !lido, caminho)
      const pasta = caminho.slice(0, caminho.lastIndexOf('/'))
      const listados = await listarArquivos(referenciaDeArquivo(quem.pagina, pasta)).catch(() => [])
      anotar(quem, 'a pasta do alheio', !listados.some(um => um.caminho === caminho), caminho)
    },

    /** O link das faturas mostra ao cliente só as que via quem o mandou. */
    async mandarUmLink(quem: Quem) {
      const clienteId = sorte.um([...registros.get('clientes')!.keys()])
      const link = await noServidor('linkPortalFinanceiro', { nuvem: quem.pagina.nuvem })({ clienteId } as never).catch(
        () => null,
      )
      if (!link) return
      const { token } = link as { token: string }
      const aberto = JSON.stringify(await noServidor('portalFinanceiro', { nuvem: estranho.nuvem })({ token } as never))
      const alheia = alheiosDe(quem, 'faturas').find(({ id }) => aberto.includes(`"${id}"`))
      anotar(quem, 'o link que se manda', !alheia, `fatura ${alheia?.id} de ${clienteId}`)
    },

    /** A lista que fica aberta quando os direitos mudam: o que já não é seu sai dela. */
    deixarAberta(quem: Quem, colecao: string) {
      let vistos: readonly string[] = []
      const parar = ouvir(lista(quem, colecao), {
        next: ({ docs }) => {
          vistos = docs.map(({ id }) => id)
        },
        error: () => {
          vistos = []
        },
      })
      return async (agora: Direitos) => {
        const alheio = () => alheiosDe(agora, colecao).find(({ id }) => vistos.includes(id))
        const saiu = await vi.waitUntil(() => !alheio(), { timeout: 20_000 }).catch(() => false)
        parar()
        anotar(agora, 'a lista já aberta', saiu, `${colecao}/${alheio()?.id}`)
      }
    },
  }
}
