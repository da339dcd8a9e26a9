/*
 * Tests the check-in rules against a test server: PIX key types, duplicates by face and CPF, the
 * joint save of person and face, and the timing of repeated readings. Faces are synthetic vectors
 * that differ in a single number, so the distance between two of them can be read straight from
 * the values. The test that saves expects both collections to be empty when it starts.
 */
import { usarNuvem } from '@nuvem/cliente/nuvem'
import { beforeEach, expect, test, vi } from 'vitest'
import type { Prestador } from '@/cadastro/prestador'
import type { BiometriaFacial } from '@/ponto/tipos'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { COMECO_DA_PROCURA } from '../porta/reconhecer'
import { cadastrarNaHora, conferirRepetido, errosDoCadastroRapido, tipoDaChavePix } from './cadastroRapido'
import { olharNoCheckin } from './olharNoCheckin'

const { servidor, pagina } = await entrarNoAmbienteDeTeste('Operacional')
usarNuvem(pagina.nuvem)
const { banco } = servidor
const RAIZ = 'orgs/alfa'

/**
 * Only the first of the 128 components varies, so rostoDe(0.45) lies 0.45 from rostoDe(0) in a
 * straight line.
 */
const rostoDe = (valor: number) => Array.from({ length: 128 }, (_, i) => (i ? 0 : valor))
const ana = { funcionarioId: 'ana', nome: 'Ana Lima', descriptor: rostoDe(0), ativo: true } as BiometriaFacial

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => {}))

// Each key is judged beside the same CPF, 529.982.247-25. The first two rows are that CPF itself;
// the next two are another person's, recognised by their punctuation.
test.each([
  ['529.982.247-25', 'cpf'],
  ['52998224725', 'cpf'],
  ['111.444.777-35', 'cpf'],
  ['111444777-35', 'cpf'],
  ['21999998888', 'celular'],
  ['(21) 99999-8888', 'celular'],
  ['+55 21 99999-8888', 'celular'],
  ['Ana@Casa.com', 'email'],
  ['123E4567-e89b-12d3-a456-426614174000', 'aleatoria'],
  ['11.222.333/0001-81', 'cpf'],
])('a chave %s é de tipo %s', (chave, tipo) => expect(tipoDaChavePix(chave, '529.982.247-25')).toBe(tipo))

test('quem já tem ficha não se cadastra outra vez, nem pelo rosto nem pelo CPF', () => {
  const beto = { id: 'beto', nome: 'Beto Sá', cpf: '529.982.247-25', status: 'Bloqueado' } as Prestador
  // The CPF "1" belongs to nobody, so those calls isolate the face. A value of 2 puts the face far
  // from Ana and isolates the CPF.
  const conferir = (cpf: string, valor: number) => conferirRepetido({ cpf }, rostoDe(valor), [ana], [beto])
  expect(conferir('1', 0.3).impede).toBe('Este rosto já é de Ana Lima — use o check-in normal.')
  expect(conferir('52998224725', 2).impede).toContain('Este CPF já é de Beto Sá (Bloqueado).')
  // The same face at 0.3 is refused outright, while at 0.45 it only earns a warning.
  expect(conferir('1', 0.45)).toEqual({ aviso: expect.stringContaining('o rosto lembra Ana Lima') })
  expect(conferir('1', 2)).toEqual({})
  // O mais parecido é a Ana, que trabalha; a porta também o tomaria pelo Edu, que foi bloqueado.
  const edu = { id: 'edu', nome: 'Edu Paz', status: 'Bloqueado' } as Prestador
  // The face read below is 0.45 from Ana and 0.94 - 0.45 = 0.49 from Edu. Ana is closer, yet the
  // blocked Edu must be the answer.
  const doEdu = { ...ana, funcionarioId: 'edu', nome: 'Edu Paz', descriptor: rostoDe(0.94) }
  expect(conferirRepetido({ cpf: '1' }, rostoDe(0.45), [ana, doEdu], [edu])).toEqual({ bloqueado: edu })
  expect(errosDoCadastroRapido({ nome: ' ', cpf: '1', pixChave: '', diariaCentavos: 0 })).toMatchObject({ cpf: false })
})

test('a ficha e o rosto do cadastro rápido entram juntos, ou nenhum', async () => {
  // The spaces around the name are deliberate: the stored record is expected without them.
  const form = { nome: ' Caio Prado ', cpf: '111.444.777-35', pixChave: '21999998888', diariaCentavos: 15_000 }
  const rosto = { descriptor: rostoDe(1), descriptorV2: null, retrato: null }
  const guardados = async () => [
    await banco.buscar<Prestador>(`${RAIZ}/prestadores`),
    await banco.buscar<BiometriaFacial>(`${RAIZ}/biometria_eventos`),
  ]
  // Um descritor curto é recusado: a ficha não fica para trás, a impedir a segunda tentativa.
  await expect(cadastrarNaHora(form, { ...rosto, descriptor: [1, 2] })).rejects.toThrow()
  // Checks that the refused face left no person behind, which would block the retry by CPF.
  expect(await guardados()).toEqual([[], []])

  expect(await cadastrarNaHora(form, rosto)).toMatch(
    /^Caio cadastrado \(provisório\)\. Para registrar a entrada, escale/,
  )
  const [[ficha], [face]] = (await guardados()) as [[Prestador], [BiometriaFacial]]
  expect(ficha).toMatchObject({
    nome: 'Caio Prado',
    funcoes: ['Vigilante'],
    pixTipo: 'celular',
    provisorio: true,
    temBiometria: true,
    diariaPadraoCentavos: 15_000,
  })
  expect(face).toMatchObject({ funcionarioId: ficha.id, nome: 'Caio Prado', ativo: true })
  // conferirRepetido is not called here, so the repeated CPF has to be refused by the save itself.
  await expect(cadastrarNaHora(form, rosto)).rejects.toThrow('CPF')
})

test('a pessoa entra com duas leituras seguidas, e não outra vez logo a seguir', () => {
  const candidatos = [{ funcionarioId: 'ana', nome: 'Ana Lima', descriptor: rostoDe(0), amostras: [] }]
  const recentes = new Map<string, number>()
  // A null value stands for a frame with no face. The map is read at each call, so the entry added
  // below affects the later ones.
  const olhar = (antes: typeof COMECO_DA_PROCURA, valor: number | null, agora: number) =>
    olharNoCheckin(antes, valor === null ? null : rostoDe(valor), { candidatos, recentes, agora })
  const primeiro = olhar(COMECO_DA_PROCURA, 0.1, 0)
  expect(primeiro).toEqual({ procura: expect.objectContaining({ linha: 'Confirmando Ana...' }) })
  expect(olhar(primeiro.procura, 0.1, 350).achado?.candidate.funcionarioId).toBe('ana')
  recentes.set('ana', 350)
  // The last record was at 350, and 6349 - 350 = 5999 ms is still too soon. At 6350 the gap is
  // exactly 6000 and the person passes.
  const cedo = olhar(primeiro.procura, 0.1, 6_349)
  expect([cedo.achado, cedo.procura.linha]).toEqual([undefined, 'Registro recente — aguarde.'])
  // One reading is enough here because the waiting step kept the earlier count of consecutive
  // readings.
  expect(olhar(cedo.procura, 0.1, 6_350).achado).toBeDefined()
  expect(olhar(primeiro.procura, 2, 700).procura.linha).toBe('Rosto não reconhecido · 1 prestador(es) com rosto')
  expect(olhar(primeiro.procura, null, 700).procura.linha).toBe('Aproxime o rosto da câmera...')
})
