/*
 * Checks that the buttons offered on a night agree with what the server accepts. Each case writes
 * one set of permissions to the test user, signs in, and builds a local actor from the same
 * permissions. Every entry of `PEDE` is then judged twice: by the `quando` of the button with the
 * same id, and by a real call to the server function.
 */
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { abrirServidorDosTestes, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { montarAtor } from '@/sessao/permissoes/ator'
import type { Permissoes } from '@/sessao/tipos'
import { formularioDoEvento } from '../montar/formularioDoEvento'
import type { Evento } from '../tipos'
import { GESTOS_DO_EVENTO } from './gestos'

const servidor = await abrirServidorDosTestes()
const RAIZ = 'orgs/alfa'
const gravarEvento = noServidor<typeof import('../montar/servidor/gravarEvento.funcao')>('gravarEvento')
const acaoDoEvento = noServidor<typeof import('../encerrar/servidor/acaoDoEvento.funcao')>('acaoDoEvento')
const acaoDaPresenca = noServidor<typeof import('../corrigir/servidor/acaoDaPresenca.funcao')>('acaoDaPresenca')

/**
 * `escalaFechadaEm` is filled because `reabrir-escala` is offered only when it is set. The cast
 * lets this partial object pass as an `Evento`, so `quando` sees the other fields as undefined.
 */
const ABERTA = { id: 'n', data: '2026-03-14', status: 'Confirmado', escalaFechadaEm: 'x' } as Evento
const nada = { eventoId: 'nao-existe' }
const noEvento = (acao: 'encerrar' | 'reativar' | 'cancelar' | 'reabrirEscala') =>
  acaoDoEvento({ ...nada, pedido: { acao, motivo: '', justificativa: '' } })
const daPresenca = { presencaId: 'p', motivo: '' }

/** O que cada botão pede, a uma noite que não existe: quem tem o direito ouve isso, e os outros, que não podem. */
const PEDE: Record<string, () => Promise<unknown>> = {
  editar: () =>
    gravarEvento({
      ...nada,
      chave: crypto.randomUUID(),
      datas: [],
      motivo: '',
      form: formularioDoEvento(null, '2026-03-14'),
    }),
  lancar: () =>
    acaoDaPresenca({ ...nada, pedido: { acao: 'lancar', prestadorId: 'p', entrada: '', saida: '', motivo: '' } }),
  anular: () => acaoDaPresenca({ ...nada, pedido: { acao: 'anular', ...daPresenca } }),
  justificar: () => acaoDaPresenca({ ...nada, pedido: { acao: 'justificarSaida', ...daPresenca } }),
  alinhar: () => acaoDaPresenca({ ...nada, pedido: { acao: 'alinhar' } }),
  corrigir: () =>
    acaoDaPresenca({ ...nada, pedido: { acao: 'corrigirFuncao', presencaId: 'p', funcao: 'Copa', apagarVaga: false } }),
  encerrar: () => noEvento('encerrar'),
  'reabrir-escala': () => noEvento('reabrirEscala'),
  reativar: () => noEvento('reativar'),
  cancelar: () => noEvento('cancelar'),
  excluir: () => acaoDoEvento({ ...nada, pedido: { acao: 'antesDeExcluir' } }),
}

/**
 * The computed key comes last and overrides its false: `so('editar')` gives inserir false, editar
 * true, excluir false.
 */
const so = (acao: 'inserir' | 'editar' | 'excluir'): Permissoes => ({
  acoes: { inserir: false, editar: false, excluir: false, [acao]: true },
})

// Three roles by four permission sets make twelve cases. The `{}` set carries no `acoes` at all,
// while `so` spells out all three.
test.each<[PapelDeTeste, Permissoes]>(
  (['Operacional', 'RH', 'Financeiro'] as const).flatMap(papel =>
    [{}, so('inserir'), so('editar'), so('excluir')].map((permissoes): [PapelDeTeste, Permissoes] => [
      papel,
      permissoes,
    ]),
  ),
)('a noite oferece os botões que o servidor aceita, e só esses: %s %j', async (papel, permissoes) => {
  const uid = servidor.uids[papel]
  await servidor.banco.atualizar(`${RAIZ}/usuarios/${uid}`, { permissoes })
  await entrarNoTeste(servidor, papel)
  const quem = montarAtor({
    conta: { uid, email: null, tipo: 'pessoa', daEquipe: false, funcionarioId: null },
    orgId: 'alfa',
    perfil: { uid, nome: papel, role: papel, ativo: true, permissoes },
    grupos: [],
  })
  for (const [id, pedir] of Object.entries(PEDE)) {
    // Keys of `PEDE` must match ids in `GESTOS_DO_EVENTO`; an unmatched key leaves `gesto`
    // undefined and the next line throws.
    const gesto = GESTOS_DO_EVENTO.find(um => um.id === id)!
    // Rights are compared, not the state of the night, so one offer in either state is enough:
    // `encerrar` needs the open night, `reativar` the closed one.
    const oferece = [ABERTA, { ...ABERTA, encerradoEm: 'x' }].some(noite => gesto.quando(noite, quem))
    // Only `permission-denied` counts as a refusal. Any other error means the request got past the
    // question of rights.
    const negou = await pedir().then(
      () => false,
      (erro: { code: string }) => erro.code === 'permission-denied',
    )
    // The id sits on both sides so that a failed comparison names the button.
    expect([id, oferece], `${papel}: ${id}`).toEqual([id, !negou])
  }
})
