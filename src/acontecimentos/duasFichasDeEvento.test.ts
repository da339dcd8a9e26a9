import { noServidor } from '@nuvem/cliente/funcoes'
import { guardadorNaMemoria } from '@nuvem/cliente/nuvem'
import { afterAll, expect, test, vi } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import type { Dia } from '@/data/calendario/dias'
import { noitesForaDaFatura } from '@/eventos/faturas/foraDaFatura'
import { formularioDoEvento } from '@/eventos/montar/formularioDoEvento'
import { numerosDoEvento } from '@/eventos/noite/contasDaNoite'
import { extratoDoMesDoPrestador } from '@/eventos/noite/contasDoPrestador'
import { registrarEntrada } from '@/eventos/porta/registrar'
import { retornoDoBanco } from '@/eventos/remessas/paraTestes'
import type { Evento } from '@/eventos/tipos'
import { type FaturaDeEvento, idDaPresenca, type PresencaDeEvento } from '@/eventos/tiposDaNoite'
import { chaveDaContaQuePaga } from '@/financeiro/remessa/contaQuePaga'
import { abrirCasa } from './paraTestes'

/* A Ana tem duas fichas de evento: a que o escritório fez, e a do link em que se cadastrou. A Bia, nas mesmas noites, tem uma. */

const { servidor, pagina, banco, raiz, em, gravar, ler, lerEvento } = await abrirCasa('2026-12-01')
vi.stubGlobal('localStorage', guardadorNaMemoria())
afterAll(() => void vi.unstubAllGlobals())

const { nuvem } = pagina
const gravarEvento = noServidor<typeof import('@/eventos/montar/servidor/gravarEvento.funcao')>('gravarEvento', {
  nuvem,
})
const naNoite = noServidor<typeof import('@/eventos/encerrar/servidor/acaoDoEvento.funcao')>('acaoDoEvento', { nuvem })
const naPresenca = noServidor<typeof import('@/eventos/corrigir/servidor/acaoDaPresenca.funcao')>('acaoDaPresenca', {
  nuvem,
})
const naFatura = noServidor<typeof import('@/eventos/faturas/servidor/faturaDoEvento.funcao')>('faturaDoEvento', {
  nuvem,
})
const naRemessa = noServidor<typeof import('@/eventos/remessas/servidor/acaoDaRemessa.funcao')>('acaoDaRemessa', {
  nuvem,
})
const gerarRemessa = noServidor<typeof import('@/eventos/pagar/servidor/gerarRemessaDeDiarias.funcao')>(
  'gerarRemessaDeDiarias',
  { nuvem },
)
const noPrestador = noServidor<typeof import('@/eventos/prestadores/servidor/acaoDoPrestador.funcao')>(
  'acaoDoPrestador',
  { nuvem },
)

const conta = { nomeEmpresa: 'Alfa', cnpj: '11222333000181', bancoCodigo: '001', agencia: '1234', conta: '567890' }
await gravar('config/remessa', { contas: [conta] })
await gravar('empresas/alfa', { nome: 'Alfa', cnpj: conta.cnpj })
await gravar('eventos_clientes/casa', { nome: 'Casa Ltda.' })
await gravar('eventos_locais/clube', { nome: 'Clube', clienteId: 'casa', status: 'Ativo' })

const prestador = (id: string, nome: string, cpf: string, funcao = 'Vigilante'): Prestador => ({
  ...{ id, nome, cpf, funcoes: [funcao], status: 'Ativo', pixTipo: 'email', pixChave: `${id}@x.com` },
})
const PESSOAS = [
  prestador('escritorio', 'Ana Lima', '', 'Copa'),
  prestador('link', 'Ana Lima', '529.982.247-25'),
  prestador('bia', 'Bia Reis', '111.444.777-35'),
]
for (const pessoa of PESSOAS) await gravar(`prestadores/${pessoa.id}`, pessoa)

// O NIT conferiu-se na ficha do link, e que não é MEI, na do escritório.
const fiscal = { nit: null, ehMei: null, outraFonte: 'nao_sei', comprovanteConferidoEm: null }
await gravar('prestadores_fiscal/escritorio', { ...fiscal, prestadorId: 'escritorio', ehMei: false })
await gravar('prestadores_fiscal/link', { ...fiscal, prestadorId: 'link', nit: '12056412547' })

/** A Ana entra pela ficha que a porta achou, e a Bia com ela. */
async function trabalhar(dia: Dia, daAna: string, tambemNaEquipe: string[] = []): Promise<string> {
  em(dia)
  const equipe = [daAna, 'bia', ...tambemNaEquipe].map(id => ({
    ...{ prestadorId: id, nome: id, funcao: 'Vigilante', confirmacao: 'confirmado' as const },
  }))
  const form = {
    ...formularioDoEvento(null, dia),
    ...{ localId: 'clube', horaInicio: '20:00', horaFim: '04:00', escalados: equipe },
    vagas: [{ funcao: 'Vigilante', quantidade: 3, diariaCentavos: 15_000, cobradoCentavos: 30_000 }],
  }
  const { ids } = await gravarEvento({ chave: `noite-${dia}`, datas: [], motivo: '', form } as never)
  em(dia, '19:45')
  for (const id of [daAna, 'bia']) {
    const lugar = { evento: await lerEvento(ids[0]!), casa: null, posicao: null, agora: Date.now() }
    const quem = { prestador: PESSOAS.find(p => p.id === id)!, via: 'rosto' as const }
    await registrarEntrada(quem, { funcao: 'Vigilante' }, { ...lugar, dispositivoId: servidor.uids.Admin })
  }
  await servidor.gatilhos.esperar()
  return ids[0]!
}
const encerrar = (eventoId: string) =>
  naNoite({ eventoId, pedido: { acao: 'encerrar', motivo: 'fim', justificativa: 'saíram juntos' } })

async function mandarPagar(eventoId: string, quem: string[], dataPagamento: Dia) {
  const resposta = await gerarRemessa({
    ...{ acao: 'gerar', chave: `${eventoId}-${dataPagamento}`, contaQuePaga: chaveDaContaQuePaga(conta) },
    ...{ presencaIds: quem.map(id => idDaPresenca(eventoId, id)), totalVistoCentavos: 15_000 * quem.length },
    ...{ dataPagamento, arquivosNaoPagos: [], chavesConferidas: [], de: '2026-12-01', ate: '2026-12-31' },
  })
  return 'arquivo' in resposta ? resposta.arquivo.conteudo : ''
}

test('juntadas, ela tem as noites, as diárias e as saídas que teria com uma ficha só', async () => {
  const juntar = async () => {
    const escolha = { manterId: 'escritorio', sairIds: ['link'], rostoDe: 'escritorio', pixDe: 'escritorio' }
    const resposta = await noPrestador({ acao: 'juntar', ...escolha, ensaio: false })
    return 'motivos' in resposta ? resposta.motivos.join(' ') : ''
  }
  const paga = await trabalhar('2026-12-04', 'link')
  expect(await juntar()).toContain('que ainda não foi encerrado')
  em('2026-12-07')
  await encerrar(paga)
  const semAjustes = { descontoCentavos: 0, acrescimoCentavos: 0, diasDeVencimento: 0, observacao: '' }
  const fatura = { chave: 'da-noite-paga', clienteId: 'casa', empresaId: 'alfa', eventoIds: [paga], ...semAjustes }
  await naFatura({ acao: 'emitir', ...fatura, totalVistoCentavos: 60_000 })
  const arquivo = await mandarPagar(paga, ['link', 'bia'], '2026-12-07')
  expect(await juntar()).toContain('espere o retorno')
  await naRemessa({ acao: 'importar', nomeArquivo: 'PIX.RET', conteudo: retornoDoBanco(arquivo, ['00', '00']) })

  // Quem lançou à mão a que "faltava" não sabia que era a mesma pessoa.
  const comAsDuas = await trabalhar('2026-12-11', 'escritorio', ['link'])
  em('2026-12-12')
  const aMais = { prestadorId: 'link', entrada: '20:00', saida: '04:00', motivo: 'não passou na porta' }
  await naPresenca({ eventoId: comAsDuas, pedido: { acao: 'lancar', ...aMais } })
  await encerrar(comAsDuas)
  const porPagar = await trabalhar('2026-12-15', 'link')
  em('2026-12-16')
  await encerrar(porPagar)
  expect(await juntar()).toBe(
    'As duas fichas têm presença em Clube, na noite de 11/12/2026. Anule antes, no cartão do evento, a que sobra.',
  )
  const presencaId = idDaPresenca(comAsDuas, 'link')
  await naPresenca({ eventoId: comAsDuas, pedido: { acao: 'anular', presencaId, motivo: 'era a mesma pessoa' } })
  expect(await juntar()).toBe('')
  await servidor.gatilhos.esperar()

  const eventos = await Promise.all((await ler<Evento>('eventos')).map(({ id }) => lerEvento(id)))
  const presencas = await ler<PresencaDeEvento>('eventos_presencas')
  const extratoDe = (id: string) => extratoDoMesDoPrestador(id, '2026-12', eventos, presencas, '2026-12-16')
  const daAna = extratoDe('escritorio')
  expect(daAna).toEqual({ ...extratoDe('bia'), linhas: expect.any(Array) })
  expect(daAna).toMatchObject({ faltas: 0, pagoCentavos: 15_000, aReceberCentavos: 30_000 })
  const faturas = await ler<FaturaDeEvento>('eventos_faturas')
  expect(noitesForaDaFatura(eventos, noite => numerosDoEvento(noite, presencas), faturas).size).toBe(0)
  expect(await banco.ler(`${raiz}/prestadores/escritorio`)).toMatchObject({ funcoes: ['Copa', 'Vigilante'] })
  const conferido = { prestadorId: 'escritorio', nit: '12056412547', ehMei: false }
  expect(await banco.ler(`${raiz}/prestadores_fiscal/escritorio`)).toMatchObject(conferido)

  // As diárias da ficha do link saem agora noutra chave.
  await expect(mandarPagar(porPagar, ['escritorio'], '2026-12-16')).rejects.toThrow('mudou há pouco')
  await naNoite({ eventoId: porPagar, pedido: { acao: 'reativar', motivo: 'ficaram mais uma hora' } })
  const reabertas = (await ler<PresencaDeEvento>('eventos_presencas')).filter(p => p.eventoId === porPagar)
  expect(reabertas.map(p => p.saidaJustificada)).toEqual([null, null])
})
