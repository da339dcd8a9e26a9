import { noServidor } from '@nuvem/cliente/funcoes'
import { guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { afterAll, expect, test, vi } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import { rankingDePrestadores } from '@/eventos/aovivo/bi'
import { formularioDoEvento } from '@/eventos/montar/formularioDoEvento'
import { numerosDoEvento } from '@/eventos/noite/contasDaNoite'
import { type Identificado, registrarEntrada, registrarTroca } from '@/eventos/porta/registrar'
import type { Evento } from '@/eventos/tipos'
import { idDaPresenca, type PresencaDeEvento } from '@/eventos/tiposDaNoite'
import { abrirCasa } from './paraTestes'

/* Desmarcada às seis da tarde, prolongada por três horas, e um prestador que manda o primo. */

const NOITE = '2026-12-18'
const MANHA = '2026-12-19'
const { servidor, pagina, banco, raiz, em, gravar, ler, lerEvento, rotina } = await abrirCasa(NOITE)
vi.stubGlobal('localStorage', guardadorNaMemoria())
afterAll(() => void vi.unstubAllGlobals())

const { nuvem } = pagina
const gravarEvento = noServidor<typeof import('@/eventos/montar/servidor/gravarEvento.funcao')>('gravarEvento', {
  nuvem,
})
const mudarEquipe = noServidor<typeof import('@/eventos/escalar/servidor/mudarEquipe.funcao')>('mudarEquipe', { nuvem })
const naNoite = noServidor<typeof import('@/eventos/encerrar/servidor/acaoDoEvento.funcao')>('acaoDoEvento', { nuvem })
const naPresenca = noServidor<typeof import('@/eventos/corrigir/servidor/acaoDaPresenca.funcao')>('acaoDaPresenca', {
  nuvem,
})
const nasDiarias = noServidor<typeof import('@/eventos/pagar/servidor/acaoDasDiarias.funcao')>('acaoDasDiarias', {
  nuvem,
})
const historicoDe = noServidor<typeof import('@/eventos/escalar/servidor/historicoDosDisponiveis.funcao')>(
  'historicoDosDisponiveis',
  { nuvem },
)

const PESSOAS = ['ana', 'beto', 'primo', 'chefe'].map(
  (id): Prestador => ({ id, nome: id, cpf: '', funcoes: ['Vigilante'], status: 'Ativo', diariaPadraoCentavos: 9000 }),
)
for (const p of PESSOAS) await gravar(`prestadores/${p.id}`, { ...p, podeAutorizarSubstituicao: p.id === 'chefe' })
await gravar('eventos_locais/clube', { nome: 'Clube', clienteId: 'c', status: 'Ativo' })

let vez = 0
const salvar = async (pedido: Partial<Parameters<typeof gravarEvento>[0]> & { form: object }) => {
  const resposta = await gravarEvento({ chave: `c${vez++}`, datas: [], motivo: '', ...pedido } as never)
  await servidor.gatilhos.esperar()
  return resposta
}

/** Das 20h às 4h, com a Ana e o Beto confirmados; as noites de antes não ficam a contar. */
async function marcarNoite(): Promise<string> {
  for (const colecao of ['eventos', 'eventos_presencas'])
    for (const { id } of await ler(colecao)) await banco.apagar(`${raiz}/${colecao}/${id}`)
  em(NOITE)
  const equipe = ['ana', 'beto'].map(id => ({
    ...{ prestadorId: id, nome: id, funcao: 'Vigilante', confirmacao: 'confirmado' as const },
  }))
  const { ids } = await salvar({
    form: {
      ...formularioDoEvento(null, NOITE),
      ...{ localId: 'clube', horaInicio: '20:00', horaFim: '04:00', escalados: equipe },
      vagas: [{ funcao: 'Vigilante', quantidade: 2, diariaCentavos: 15_000, cobradoCentavos: 30_000 }],
    },
  })
  return ids[0]!
}

async function editar(eventoId: string, muda: Partial<Evento>, motivo = '') {
  const aoAbrir = formularioDoEvento(await lerEvento(eventoId), NOITE)
  return salvar({ eventoId, aoAbrir, form: { ...aoAbrir, ...muda }, motivo })
}

const lugar = async (id: string) => ({
  ...{ evento: await lerEvento(id), casa: null, posicao: null, agora: Date.now() },
  dispositivoId: servidor.uids.Admin,
})
const peloRosto = (id: string): Identificado => ({ prestador: PESSOAS.find(p => p.id === id)!, via: 'rosto' })
async function entrar(eventoId: string, quem: Identificado) {
  expect(await registrarEntrada(quem, { funcao: 'Vigilante' }, await lugar(eventoId))).toHaveProperty('cartao')
  await servidor.gatilhos.esperar()
}

/** O que a equipe recebe, a casa paga, e se diz de cada pessoa. */
async function oQueFicou(id: string) {
  em(MANHA)
  const evento = await lerEvento(id)
  const presencas = await ler<PresencaDeEvento>('eventos_presencas')
  const { receita, faltantes } = numerosDoEvento(evento, presencas)
  const periodo = { de: NOITE, ate: MANHA }
  const ranking = rankingDePrestadores([evento], new Map([[id, presencas]]), periodo, {
    hojeISO: MANHA,
    agoraHHMM: '12:00',
  })
  const historicos = await historicoDe({ prestadorIds: ['ana', 'beto', 'primo'] })
  return {
    diarias: Object.fromEntries(presencas.map(p => [p.prestadorId, p.diariaCentavos])),
    receita,
    faltaram: [
      faltantes.map(e => e.prestadorId).join(),
      ranking.flatMap(linha => (linha.faltas ? linha.prestadorId : [])).join(),
      Object.entries(historicos)
        .flatMap(([quem, { faltas }]) => (faltas ? quem : []))
        .join(),
    ],
  }
}

test('desmarcada em cima da hora, quem ainda não tinha vindo não faltou, e a equipe tem de ser avisada', async () => {
  const id = await marcarNoite()
  em(NOITE, '17:00')
  await entrar(id, peloRosto('ana'))
  em(NOITE, '18:00')
  // A Ana já lá estava: para ela receber, encerra-se em vez de cancelar.
  for (const pedido of [
    { acao: 'cancelar' as const, motivo: 'chuva' },
    { acao: 'reativar' as const, motivo: 'a Ana recebe' },
    { acao: 'encerrar' as const, motivo: 'chuva', justificativa: 'dispensada' },
  ])
    expect(await naNoite({ eventoId: id, pedido })).toMatch(/ Avise a equipe: 2 já tinham confirmado\.$/)
  expect(await oQueFicou(id)).toEqual({ diarias: { ana: 15_000 }, receita: 30_000, faltaram: ['', '', ''] })
})

test('cancelada em cima da hora, e só de manhã encerrada para pagar a quem já lá estava, ninguém mais faltou', async () => {
  const id = await marcarNoite()
  em(NOITE, '17:00')
  await entrar(id, peloRosto('ana'))
  em(NOITE, '18:00')
  await naNoite({ eventoId: id, pedido: { acao: 'cancelar', motivo: 'chuva' } })
  em(MANHA, '10:00')
  await naNoite({ eventoId: id, pedido: { acao: 'reativar', motivo: 'a Ana recebe' } })
  await naNoite({ eventoId: id, pedido: { acao: 'encerrar', motivo: 'chuva', justificativa: 'dispensada' } })
  expect(await oQueFicou(id)).toEqual({ diarias: { ana: 15_000 }, receita: 30_000, faltaram: ['', '', ''] })
})

test('prolongada depois de o alarme tocar, ele toca outra vez a quem ficou depois do novo fim', async () => {
  const id = await marcarNoite()
  const uid = servidor.uids.Admin
  await banco.atualizar(`${raiz}/usuarios/${uid}`, { permissoes: { recebeAlertasEventos: true } })
  em(NOITE, '19:30')
  await entrar(id, peloRosto('ana'))
  const tocou = async (hora: string) => {
    em(MANHA, hora)
    await rotina('alarmarSaidas')
    const aviso = await banco.ler<{ texto: string; lidoEm: string | null }>(`${raiz}/equipe_avisos/${uid}`)
    await banco.atualizar(`${raiz}/equipe_avisos/${uid}`, { lidoEm: 'agora' })
    return aviso?.lidoEm ? '' : aviso?.texto
  }
  expect(await tocou('04:10')).toContain('que acabou às 04:00')
  const { avisos } = await editar(id, { horaFim: '07:00' })
  expect(avisos).toEqual(['O horário mudou. Avise a equipe: 2 já tinham confirmado.'])
  expect(await tocou('06:50')).toBe('')
  expect(await tocou('07:10')).toContain('que acabou às 07:00')
  expect(await tocou('07:20')).toBe('')
})

const COMO_ENTROU: Record<string, (eventoId: string) => Promise<unknown>> = {
  async 'no lugar dela, autorizado'(id) {
    const noPortao = await lugar(id)
    const autorizacao = {
      ...{ nome: 'chefe', autorizadorId: 'chefe', em: new Date().toISOString(), metodo: 'facial' as const },
      ...{ rubricaDataUrl: '', confiancaFacial: 0.3, autorizadorPapel: null },
    }
    const faltou = noPortao.evento.escalados.find(e => e.prestadorId === 'ana')!
    await registrarTroca(peloRosto('primo'), { faltou }, autorizacao, { ...noPortao, barraCnvVencida: false })
    await servidor.gatilhos.esperar()
    em(MANHA, '04:10')
    const correcao = { presencaId: idDaPresenca(id, 'primo'), diariaCentavos: 15_000, motivo: 'a da vaga' }
    await nasDiarias({ acao: 'corrigir', ...correcao })
  },
  async 'com o CPF dela'(id) {
    const conferencia = { veredito: 'nao_confere' as const, distancia: 0.9, pareceCom: null }
    const foto = 'data:image/jpeg;base64,AAAA'
    await entrar(id, { ...peloRosto('ana'), via: 'cpf', prova: { foto, conferencia } })
    em(MANHA, '04:10')
    const motivo = 'Veio o primo no lugar dela'
    const anular = (quem: string) =>
      naPresenca({ eventoId: id, pedido: { acao: 'anular', presencaId: idDaPresenca(id, quem), motivo } })
    await expect(anular('beto')).rejects.toThrow('ou de quem entrou pelo CPF')
    await anular('ana')
    await mudarEquipe({
      eventoId: id,
      mudanca: { acao: 'responder', prestadorId: 'ana', resposta: 'recusado', motivo },
    })
    const { escalados } = await lerEvento(id)
    const primo = { prestadorId: 'primo', nome: 'primo', funcao: 'Vigilante' }
    await editar(id, { escalados: [...escalados, primo] }, motivo)
    const horas = { entrada: '19:30', saida: '04:00' }
    await naPresenca({ eventoId: id, pedido: { acao: 'lancar', prestadorId: 'primo', ...horas, motivo } })
  },
}

test.each(Object.keys(COMO_ENTROU))(
  'veio o primo, %s: recebe ele, e a casa paga os dois que trabalharam',
  async como => {
    const id = await marcarNoite()
    em(NOITE, '19:30')
    await entrar(id, peloRosto('beto'))
    await COMO_ENTROU[como]!(id)
    await naNoite({ eventoId: id, pedido: { acao: 'encerrar', motivo: 'fim', justificativa: 'saíram juntos' } })
    const { diarias, receita, faltaram } = await oQueFicou(id)
    expect({ diarias, receita }).toEqual({ diarias: { beto: 15_000, primo: 15_000 }, receita: 60_000 })
    expect(faltaram[2]).toBe('ana')
  },
)
