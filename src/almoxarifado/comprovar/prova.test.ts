/*
 * Runs the proof of receipt against a test server: the photo's path from the device queue to
 * storage, who may open it, and the face comparison both on the device and through the server
 * function. All tests share one server and one signed-in session. Each entrarNoTeste changes the
 * role for whatever comes after it, so the order of sign-ins and assertions matters. Being offline
 * is simulated by replacing navigator, which must be restored before the steps that need the
 * network.
 */
import {
  armazenamentoDeArquivos,
  baixarBytesDoArquivo,
  listarArquivos,
  referenciaDeArquivo,
} from '@nuvem/cliente/arquivos'
import { noServidor } from '@nuvem/cliente/funcoes'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { expect, test, vi } from 'vitest'
import { copiaLocalDaFoto, enviarFotosPendentes } from '@/data/fotos/filaDeFotos'
import { descritorDeExemplo } from '@/ponto/rosto/demonstracao/descritorDeExemplo'
import { lerOrgIdAtual } from '@/sessao/ambiente'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { pastaDasProvas } from './caminhoDaFoto'
import { conferenteDe } from './conferente'
import { abrirFotoProtegida, registroDaConfirmacao } from './confirmacaoNoPapel'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const { banco, uids } = servidor
const RAIZ = `orgs/${lerOrgIdAtual()}`
/**
 * Seven bytes, the length the download is checked against further down.
 */
const FOTO = `data:image/jpeg;base64,${Buffer.from([0xff, 0xd8, 0xff, 0xe0, 1, 2, 3]).toString('base64')}`

test('sem sinal a prova fica no aparelho com o caminho que o documento cita, e sobe quando a rede volta', async () => {
  vi.stubGlobal('navigator', { onLine: false })
  const confirmacao = { resultado: 'confere', em: '2026-03-10T18:00:00Z', aparelho: 'iPhone' } as const
  const { fotoComprovacao, confirmacaoFacial } = await registroDaConfirmacao('almoxarifado', {
    confirmacao,
    foto: FOTO,
  })
  const caminho = fotoComprovacao!.caminho!
  // The very same object has to come back, not an equal copy.
  expect(confirmacaoFacial).toBe(confirmacao)
  // Still offline here, so the photo can only come from the copy on the device.
  expect(await abrirFotoProtegida(caminho)).toBe(FOTO)
  // Tried without network on purpose: the photo was not sent yet, and the next call, after
  // navigator is restored, must still deal with it.
  await enviarFotosPendentes()
  vi.unstubAllGlobals()

  await enviarFotosPendentes()
  // Once sent, the local copy is gone, so the reads below depend on storage and its rules.
  expect(await copiaLocalDaFoto(caminho)).toBeNull()

  // Quem não cuida de pessoas nem do material não vê o rosto de quem recebeu, e ninguém folheia a pasta.
  await entrarNoTeste(servidor, 'Financeiro')
  // Financeiro is neither the author of the photo nor one of the roles that fotosDoMomento lets
  // read.
  await expect(abrirFotoProtegida(caminho)).rejects.toThrow(/permiss/)
  await entrarNoTeste(servidor, 'Admin')
  const arquivo = (qual: string) => referenciaDeArquivo(armazenamentoDeArquivos, qual)
  await expect(baixarBytesDoArquivo(arquivo(caminho))).resolves.toHaveProperty('byteLength', 7)
  // Reading one known path does not extend to listing the folder, even for Admin.
  await expect(listarArquivos(arquivo(`${RAIZ}/${pastaDasProvas('almoxarifado')}`))).rejects.toThrow()
})

test('sem foto, fica o motivo', async () => {
  expect(await registroDaConfirmacao('patrimonio', { foto: null, motivoSemFoto: 'sem câmera' })).toEqual({
    fotoComprovacao: { motivo: 'sem câmera' },
  })
})

test('o rosto compara-se do mesmo modo aqui e no servidor, que só diz se é aquela pessoa', async () => {
  const [ana, bia] = ['ana', 'bia'].map(nome => descritorDeExemplo(nome))
  for (const [id, descriptor] of [
    ['ana', ana],
    ['bia', bia],
  ] as const) {
    // Written straight through banco, before signing in again. Only ana and bia get a face, which
    // leaves caio as the case without one.
    await banco.gravar(`${RAIZ}/biometria/${id}`, { funcionarioId: id, nome: id, descriptor, ativo: true })
    await banco.gravar(`${RAIZ}/funcionarios/${id}`, { nome: id })
  }
  await entrarNoTeste(servidor, 'Operacional')
  vi.stubGlobal('navigator', { onLine: false })
  await expect(conferenteDe('ana')).rejects.toThrow('Sem conexão')
  vi.unstubAllGlobals()
  const daqui = (await conferenteDe('ana'))!
  // The descriptor is the registered one, hence distance 0 both to the closest face and to the
  // expected person.
  expect(await daqui(ana!)).toMatchObject({ identificado: 'ana', necessarias: 2, distancia: 0, aoEsperado: 0 })
  // Here distance 0 is to bia, the face found, not to ana, the person expected.
  expect(await daqui(bia!)).toMatchObject({ identificado: 'bia', ehDeOutraPessoa: true, distancia: 0 })
  // No registered face gives null rather than an error; the window turns that into "sem-cadastro".
  expect(await conferenteDe('caio')).toBeNull()

  await entrarNoTeste(servidor, 'Colaborador')
  const conferir = (funcionarioId: string, descriptor: number[] | null) =>
    noServidor<typeof import('./servidor/conferirRosto.funcao')>('conferirRosto')({ funcionarioId, descriptor })
  await expect(conferir('ana', ana!)).rejects.toMatchObject({ code: expect.stringContaining('permission-denied') })

  // The extra role opens at least one of the screens the function asks for, so the same user who
  // was refused above now gets an answer.
  await banco.atualizar(`${RAIZ}/usuarios/${uids.Colaborador}`, { permissoes: { papeisExtras: ['Suprimentos'] } })
  await entrarNoTeste(servidor, 'Colaborador')
  // A null descriptor only asks about the registration, so confere stays false even for someone
  // who has a face.
  expect(await conferir('ana', null)).toMatchObject({ cadastrado: true, confere: false })
  // Com distâncias exatas, quem entrega material refaria o rosto de qualquer um.
  const ehAna = { cadastrado: true, confere: true, ehDeOutraPessoa: false, necessarias: 2 }
  // toEqual on the whole answer, so a distance slipping into it would fail the test.
  expect(await conferir('ana', ana!)).toEqual(ehAna)
  // On a mismatch the function passes Infinity as the distance, which raises the readings needed
  // from 2 to 3.
  expect(await conferir('ana', bia!)).toEqual({ ...ehAna, confere: false, ehDeOutraPessoa: true, necessarias: 3 })
  expect(await conferir('caio', null)).toMatchObject({ cadastrado: false })
})
