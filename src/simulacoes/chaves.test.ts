import { type AcaoDoBem, type Alvo, eventoDaAcao } from '@/almoxarifado/bens/acoes'
import { comOQueFaltaContar } from '@/almoxarifado/bens/fichaDerivada'
import { type DadosDoEvento, montarEventoDoAtivo } from '@/almoxarifado/bens/montarEvento'
import { gravarLote, linhaDoLote, repartirLote } from '@/almoxarifado/bens/moverEmLote'
import { agoraNaVidaDoBem } from '@/almoxarifado/bens/registrarEvento'
import { registrosDoBemNovo } from '@/almoxarifado/cadastrar/bem/cadastrarBens'
import { formularioDaFicha, pedidoDeEvento } from '@/almoxarifado/patrimonio/ficha/pedidoDeEvento'
import type { Ativo, EventoDoAtivo } from '@/almoxarifado/tipos'
import { ehBemDaPessoa } from '@/cadastro/saida/bensEmPosse'
import { type Dia, diaDaSemana, somarDias } from '@/data/calendario/dias'
import { hoje } from '@/data/calendario/fuso'
import { conforme } from './mundos'
import { criarAgenda, simular, type Vida } from './paraTestes'

/*
 * As chaves que passam de mão em mão: levam-se do almoxarifado ou de um posto, uma a uma ou o molho inteiro, passam a um colega
 * e voltam. A verdade é quem as tem; o escritório escreve-o na ficha, na etiqueta ou em lote, e às vezes sem sinal.
 */

const COMECA = '2026-03-02'
const MARTA = { uid: 'marta', nome: 'Marta' }
const GUARDADA = 'almoxarifado'

interface Chave {
  id: string
  /** O id de quem a tem, de um posto, ou `GUARDADA`. */
  onde: string
  /** Papéis que ainda estão num telefone sem sinal, pela ordem em que se escreveram. */
  porChegar: EventoDoAtivo[]
  /** Voltou, e a tela não o deixou escrever: ainda não sabia que tinha saído. */
  voltouSemPapel: boolean
}

type Mudanca = Extract<AcaoDoBem, 'entregar' | 'passar' | 'devolver'>

async function viver({ casa, sorte, balanco, inteira }: Vida) {
  const { banco, raiz, gravar, ler, servidor } = casa
  const { marcar, viverTudo } = criarAgenda(casa)
  const dias = inteira ? 330 : 40
  const pessoas = Array.from({ length: inteira ? 24 : 8 }, (_, i): Alvo => ({ id: `p${i}`, nome: `Pessoa ${i}` }))
  const postos = ['portaria', 'doca', 'cofre'].map((id): Alvo => ({ id, nome: id }))
  const chaves: Chave[] = []
  let escritos = 0

  for (const { id, nome } of pessoas) await gravar(`funcionarios/${id}`, { nome, status: 'Ativo', empresaId: 'alfa' })
  for (const { id, nome } of postos) await gravar(`postos/${id}`, { nome })
  for (let i = 0; i < (inteira ? 30 : 10); i++) {
    const id = `chave${i}`
    const destino = { tipo: 'almoxarifado', id: null, nome: 'Almoxarifado' } as const
    const dados = { categoria: 'Chave', modelo: `Porta ${i}` }
    const novo = registrosDoBemNovo({ id, numero: `PAT-${i}`, dados, destino, clienteId: null, autor: MARTA })
    for (const { name, id: qual, data } of novo.itens) await gravar(`${name}/${qual}`, data!)
    chaves.push({ id, onde: GUARDADA, porChegar: [], voltouSemPapel: false })
  }

  const lerChave = async ({ id }: Chave) => (await banco.ler<Ativo>(`${raiz}/ativos/${id}`))!
  const ondeConsta = ({ posseTipo, posseId }: Ativo) => (posseTipo === 'almoxarifado' ? GUARDADA : posseId)
  const novoPapel = (ativo: Ativo, dados: DadosDoEvento): EventoDoAtivo => ({
    id: `e${String(++escritos).padStart(5, '0')}`,
    ...montarEventoDoAtivo(ativo, dados, MARTA, agoraNaVidaDoBem(ativo)),
  })
  const guardar = ({ id, ...papel }: EventoDoAtivo) => gravar(`ativos_eventos/${id}`, papel)

  /** O que a tela aceita: a chave que consta com outro passa-se, e a que já lá consta não se devolve. */
  async function escrever(chave: Chave, acao: Mudanca, pessoa: Alvo | null, posto: Alvo | null) {
    const [naFicha, noMesmoTelefone] = [sorte.chance(0.4), sorte.chance(0.5)]
    // O telefone que a entregou sem sinal sabe que ela saiu; os outros, ainda não.
    const esperam = !naFicha && noMesmoTelefone ? chave.porChegar : []
    const comoConsta = async () => comOQueFaltaContar(await lerChave(chave), esperam)
    let ativo = await comoConsta()
    chave.voltouSemPapel = acao === 'devolver' && ativo.posseTipo !== 'pessoa'
    if (chave.voltouSemPapel) return
    if (pessoa && ativo.posseId === pessoa.id) {
      // "Já está com ele", e quem a entrega tem-na na mão: devolve-se no lugar dele, e sai.
      await guardar(novoPapel(ativo, eventoDaAcao('devolver', ativo, {}).evento!))
      await servidor.gatilhos.esperar()
      ativo = await comoConsta()
    }
    if (naFicha) {
      const como = acao === 'devolver' ? 'devolucao' : 'entrega'
      const form = { ...formularioDaFicha(como), ...(posto && { destinoTipo: 'posto' as const }) }
      return guardar(novoPapel(ativo, pedidoDeEvento(como, form, { pessoa, posto })))
    }
    const daEtiqueta = acao === 'devolver' ? acao : ativo.posseTipo === 'pessoa' ? 'passar' : 'entregar'
    const { evento } = eventoDaAcao(daEtiqueta, ativo, { pessoa, posto, volta: posto ? 'posto' : GUARDADA })
    if (!evento) return
    const papel = novoPapel(ativo, evento)
    if (esperam.length) return void esperam.push(papel)
    if (chave.porChegar.length || sorte.chance(conforme(0.75, 0.5))) return guardar(papel)
    chave.porChegar.push(papel)
    marcar(somarDias(hoje(), sorte.inteiro(0, 2)), '23:10', async () => {
      for (const um of chave.porChegar) await guardar(um)
      chave.porChegar = []
    })
  }

  async function mudar(chave: Chave, acao: Mudanca, pessoa: Alvo | null, posto: Alvo | null = null) {
    chave.onde = pessoa?.id ?? posto?.id ?? GUARDADA
    await escrever(chave, acao, pessoa, posto)
  }

  /** O molho que se leva de uma vez, com uma assinatura só. */
  async function levarMolho(molho: readonly Chave[], pessoa: Alvo) {
    const ativos = await Promise.all(molho.map(lerChave))
    const linhas = ativos.map(linhaDoLote)
    const { podem } = repartirLote(ativos, 'entregar', pessoa, linhas)
    await gravarLote({
      ...{ acao: 'entregar', linhas, podem, passo: null, prova: {}, autor: MARTA, loteId: `l${escritos}` },
      formulario: { pessoa },
      gravar: (ativo, dados) => guardar(novoPapel(ativo, dados)),
      aoAndar: () => undefined,
    })
    for (const chave of molho) if (podem.some(({ id }) => id === chave.id)) chave.onde = pessoa.id
  }

  const comAlguem = ({ onde }: Chave) => pessoas.some(({ id }) => id === onde)

  async function levar() {
    const livres = chaves.filter(chave => !comAlguem(chave))
    if (!livres.length) return
    const pessoa = sorte.um(pessoas)
    const guardadas = livres.filter(({ onde, porChegar }) => onde === GUARDADA && !porChegar.length)
    if (guardadas.length > 2 && sorte.chance(0.2)) return levarMolho(guardadas.slice(0, 3), pessoa)
    await mudar(sorte.um(livres), 'entregar', pessoa)
  }

  async function voltar(chave: Chave) {
    if (!comAlguem(chave)) return
    const outro = sorte.um(pessoas)
    if (sorte.chance(conforme(0.2, 0.5)) && outro.id !== chave.onde) return mudar(chave, 'passar', outro)
    await mudar(chave, 'devolver', null, sorte.chance(0.4) ? sorte.um(postos) : null)
  }

  /** Com quem consta cada chave, e o que se cobraria a cada um se saísse hoje. */
  async function conferir() {
    const ativos = await ler<Ativo>('ativos')
    for (const chave of chaves.filter(({ porChegar }) => !porChegar.length)) {
      const ativo = ativos.find(({ id }) => id === chave.id)!
      const certa = ondeConsta(ativo) === chave.onde
      const errada = chave.voltouSemPapel ? 'abertas' : ehBemDaPessoa(ativo) ? 'acusacoes' : 'erradas'
      const resposta = certa ? 'certas' : errada
      balanco.anotar(
        'com quem está a chave',
        resposta,
        `${hoje()} ${chave.id}: ${ondeConsta(ativo)} em vez de ${chave.onde}`,
      )
      // Quem a pede a quem já a devolveu acha-a no lugar dela, e então escreve-o.
      if (!certa) await escrever(chave, 'devolver', null, postos.find(({ id }) => id === chave.onde) ?? null)
    }
  }

  const ultimo = somarDias(COMECA, dias)
  const planear = async (dia: Dia) => {
    for (let i = 0; i < (inteira ? 4 : 3); i++)
      if (sorte.chance(0.6)) marcar(dia, `0${sorte.inteiro(7, 9)}:2${i}`, levar)
    for (const [i, chave] of chaves.entries())
      if (sorte.chance(0.3)) marcar(dia, `1${sorte.inteiro(4, 9)}:${10 + i}`, () => voltar(chave))
    if (diaDaSemana(dia) === 5) marcar(dia, '23:20', conferir)
  }
  for (let dia = COMECA; dia <= ultimo; dia = somarDias(dia, 1)) marcar(dia, '06:00', () => planear(dia))
  await viverTudo()
  await servidor.gatilhos.esperar()
  await conferir()
}

simular({ nome: 'chaves', comeca: COMECA, viver, mundos: ['dificil'] })
