/*
 * Saves faces through `gravarBiometria` in a test environment entered as RH, then reads the
 * documents back to check what was kept, replaced or refused. A second group of checks skips that
 * function and writes straight to the documents under several roles, to see which changes are let
 * through. The environment is shared by the tests, so each one uses its own person ids and faces
 * left by earlier tests still take part in the comparisons.
 */
import { atualizarDocumento, documentoPorCaminho, lerDocumento } from '@nuvem/cliente/banco'
import { abrirPagina } from '@nuvem/cliente/paraTestes'
import { AMBIENTE_DE_TESTE, type PapelDeTeste } from '@nuvem/servidor/paraTestes'
import { expect, onTestFinished, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import type { BaseDeRostos, BiometriaFacial } from '../../tipos'
import { descritorDeExemplo } from '../demonstracao/descritorDeExemplo'
import { gravarBiometria } from './gravarBiometria'

const { servidor } = await entrarNoAmbienteDeTeste('RH')
const { banco } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`

/**
 * Brings active and retired faces alike, so the number of documents shows whether an old one was
 * kept.
 */
const rostosDe = (id: string, colecao = 'biometria') =>
  banco.buscar<BiometriaFacial>(`${RAIZ}/${colecao}`, { filtros: [['funcionarioId', '==', id]] })
/**
 * Sends no photo and no second descriptor, so tests built on it cover the descriptor and its
 * verdict alone.
 */
const cadastrar = async (
  pessoaId: string,
  descriptor: number[],
  confirmado = false,
  colecao: BaseDeRostos = 'biometria',
) =>
  (
    await gravarBiometria(
      { pessoaId, nome: pessoaId, colecao },
      { descriptor, foto: {}, descriptorV2: null },
      confirmado,
    )
  ).desfecho

test('refazer o rosto esquece o que se aprendeu dele; trocá-lo por outro pede confirmação e guarda o anterior', async () => {
  const primeiro = descritorDeExemplo('ana')
  await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana' })
  // The reading is off by 0.000001 in each number, yet the stored one must equal `primeiro`
  // exactly: such tiny differences are dropped on saving.
  expect(
    await cadastrar(
      'ana',
      primeiro.map(n => n + 1e-6),
    ),
  ).toBe('cadastrada')
  expect(await banco.ler(`${RAIZ}/funcionarios/ana`)).toMatchObject({ usaPontoFacial: true })
  const [{ id, descriptor }] = (await rostosDe('ana')) as [BiometriaFacial]
  expect(descriptor).toEqual(primeiro)

  // Plants what would have been learned from the first face, plus a photo, to see which of them
  // survive the next saving.
  await banco.atualizar(`${RAIZ}/biometria/${id}`, {
    amostras: [{ d: primeiro }],
    descriptorV2: [1],
    fotoUrl: 'antiga',
  })
  // 0.45 here and 0.46 below sit on either side of the limit: the first updates without a
  // question, the second asks for confirmation.
  const refeito = descritorDeExemplo('outro dia', primeiro, 0.45)
  expect(await cadastrar('ana', refeito)).toBe('atualizada')
  // What was learned is erased, while the old photo stays because the new reading brought none.
  expect((await rostosDe('ana')).map(r => [r.amostras, r.descriptorV2, r.fotoUrl])).toEqual([
    [undefined, undefined, 'antiga'],
  ])

  const outro = descritorDeExemplo('outra pessoa', refeito, 0.46)
  expect(await cadastrar('ana', outro)).toBe('a-confirmar')
  // The answer 'a-confirmar' must leave the stored face untouched.
  expect(await rostosDe('ana')).toMatchObject([{ descriptor: refeito }])
  await cadastrar('ana', outro, true)
  // False sorts before true, so the retired face comes first. The active one keeps the original
  // id; the retired one is a copy that carries the old photo along.
  expect((await rostosDe('ana')).sort((a, b) => +a.ativo - +b.ativo)).toMatchObject([
    { ativo: false, descriptor: refeito, fotoUrl: 'antiga' },
    { ativo: true, descriptor: outro, id },
  ])
})

// Bia's face is active in one base and retired in the other. Caio brings the same descriptor to
// both, so only the first has someone to confuse him with.
test('o rosto só se confunde com os que estão em uso na mesma base', async () => {
  const descriptor = descritorDeExemplo('bia')
  await banco.gravar(`${RAIZ}/biometria/bia`, { funcionarioId: 'bia', descriptor, ativo: true })
  await banco.gravar(`${RAIZ}/biometria_eventos/velho`, { funcionarioId: 'bia', descriptor, ativo: false })
  expect(await cadastrar('caio', descriptor)).toBe('a-confirmar')
  expect(await cadastrar('caio', descriptor, false, 'biometria_eventos')).toBe('cadastrada')
})

/**
 * Opens a page for the given role and closes it when the test ends. `muda` turns a rejected write
 * into false, so refusals can be compared as plain values.
 */
async function clienteNu(papel: PapelDeTeste) {
  const pagina = await abrirPagina(servidor, papel)
  onTestFinished(() => pagina.fechar())
  const doc = (caminho: string) => documentoPorCaminho(pagina.banco, RAIZ, caminho)
  return {
    ler: async (caminho: string) => (await lerDocumento(doc(caminho))).data(),
    muda: (caminho: string, patch: Record<string, unknown>) =>
      atualizarDocumento(doc(caminho), patch).then(
        () => true,
        () => false,
      ),
  }
}

test('o relógio só aprende amostras, na base dele, e não recebe fotos; ninguém grava um rosto pela metade', async () => {
  const d = descritorDeExemplo('davi')
  const rosto = { funcionarioId: 'pessoa-1', descriptor: d, ativo: true, fotoUrl: 'foto', descriptorV2: [1] }
  // Both bases hold the same document, so a refusal in the second one is not due to a missing
  // face.
  for (const base of ['biometria', 'biometria_eventos']) await banco.gravar(`${RAIZ}/${base}/davi`, rosto)
  await banco.gravar(`${RAIZ}/dispositivos/portaria`, { ativo: true })
  // Turns the Cliente user into a time clock tied to the active device, before its page is opened.
  await banco.atualizar(`${RAIZ}/usuarios/${servidor.uids.Cliente}`, {
    role: 'Dispositivo',
    dispositivoTipo: 'ponto',
    dispositivoId: 'portaria',
  })
  const [relogio, rh, colaborador] = await Promise.all([
    clienteNu('Cliente'),
    clienteNu('RH'),
    clienteNu('Colaborador'),
  ])
  // Repeats one valid sample n times: 4 are accepted below and 5 refused, so the limit lies
  // between them.
  const amostras = (n: number) => ({ amostras: Array(n).fill({ d }), amostrasDe: d[0] })
  const outroRosto = { descriptor: descritorDeExemplo('intruso') }

  expect(await relogio.muda('biometria/davi', amostras(4))).toBe(true)
  expect(await relogio.ler('biometria/davi')).toEqual(expect.not.objectContaining({ fotoUrl: 'foto' }))
  expect(await relogio.ler('biometria/davi')).not.toHaveProperty('descriptorV2')
  // Each line breaks one rule: too many samples, a sample of a single number, a descriptor changed
  // by the clock, the wrong base, a role without the right, and a descriptor cut short even for
  // RH.
  const recusadas = [
    [relogio, 'biometria/davi', amostras(5)],
    [relogio, 'biometria/davi', { amostras: [{ d: [0] }] }],
    [relogio, 'biometria/davi', outroRosto],
    [relogio, 'biometria_eventos/davi', amostras(1)],
    [colaborador, 'biometria/davi', outroRosto],
    [rh, 'biometria/davi', { descriptor: [0] }],
  ] as const
  // The first field of the patch goes along as the message, to tell which refusal failed.
  for (const [quem, caminho, patch] of recusadas)
    expect(await quem.muda(caminho, patch), Object.keys(patch)[0]).toBe(false)
})

// With `mantemRetrato` the file is not uploaded, so the record keeps its address and only gains
// the outdated mark.
test('o rosto refeito na porta não troca o retrato da ficha, e a marca como velho', async () => {
  await banco.gravar(`${RAIZ}/prestadores/nilo`, { nome: 'Nilo', fotoUrl: 'https://exemplo/retrato.jpg' })
  const dono = { pessoaId: 'nilo', nome: 'Nilo', colecao: 'biometria_eventos' as const, mantemRetrato: true }
  const file = new Blob(['foto'], { type: 'image/jpeg' })
  await gravarBiometria(dono, { descriptor: descritorDeExemplo('nilo'), foto: { file }, descriptorV2: null })
  expect(await banco.ler(`${RAIZ}/prestadores/nilo`)).toMatchObject({
    fotoUrl: 'https://exemplo/retrato.jpg',
    fotoDesatualizada: true,
    temBiometria: true,
  })
})

test('quem só edita as fichas também cadastra o primeiro rosto de uma pessoa, e troca-o', async () => {
  const perfil = `${RAIZ}/usuarios/${servidor.uids.RH}`
  await banco.atualizar(perfil, { permissoes: { acoes: { inserir: false, editar: true, excluir: false } } })
  // The RH user is shared with other tests, so its permissions are put back even if this one
  // fails.
  onTestFinished(async () => {
    await banco.atualizar(perfil, { permissoes: {} })
  })
  await banco.gravar(`${RAIZ}/funcionarios/iara`, { nome: 'Iara' })
  expect(await cadastrar('iara', descritorDeExemplo('iara'))).toBe('cadastrada')
  expect(await cadastrar('iara', descritorDeExemplo('outra iara'), true)).toBe('atualizada')
  // One active face and one retired: swapping also creates a document, which this user must be
  // able to do without the insert permission.
  expect(await rostosDe('iara')).toHaveLength(2)
})
