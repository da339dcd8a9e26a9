/*
 * Checks that an answered paper is kept once another replaces it, and who may read the kept copy.
 * Papers are written straight to the database, the triggers are awaited, and then
 * papeis_respondidos, with the full papers, and papeis_respondidos_resumos, without their heavy
 * content, are inspected. Both tests share one server.
 */
import { documentoPorCaminho, gravarDocumento, lerDocumento } from '@nuvem/cliente/banco'
import { entrarNoTeste } from '@nuvem/cliente/paraTestes'
import { Instante } from '@nuvem/comum/valores'
import { AMBIENTE_DE_TESTE, abrirServidorDosTestes } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'

const servidor = await abrirServidorDosTestes()
const { banco, gatilhos } = servidor
const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const ler = (colecao: string) => banco.buscar<Record<string, unknown>>(`${RAIZ}/${colecao}`)
const em = (dia: string) => Instante.deData(new Date(`${dia}T14:32:00Z`))

test.each([
  ['contracheques', { tipo: 'mensal', competencia: '2026-09', documento: { liquido: 1 } }],
  ['documentos_publicados', { tipo: 'espelho', referencia: '2026-09', html: '<p>Setembro</p>' }],
])('de %s, o que foi respondido e deu lugar a outro fica guardado, com cada resposta', async (colecao, papel) => {
  // The collection is part of the id, so guardados never mixes the two cases.
  const id = `e_2026-09_${colecao}_ana`
  // Without a date the paper is written with ciencia null, as one not yet answered. Waiting for
  // the triggers matters because the copies are made after the write.
  const publicar = async (hash: string, respondidoEm?: string) => {
    const ciencia = respondidoEm ? { uid: 'ana', em: em(respondidoEm), hash } : null
    await banco.gravar(`${RAIZ}/${colecao}/${id}`, { funcionarioId: 'ana', empresaId: 'e', ...papel, hash, ciencia })
    await gatilhos.esperar()
  }
  const guardados = async (onde: string) => (await ler(onde)).filter(({ documentoId }) => documentoId === id)
  await banco.gravar(`${RAIZ}/funcionarios/ana`, { nome: 'Ana' })
  await publicar('a'.repeat(64), '2026-10-06')
  await publicar('b'.repeat(64))
  await publicar('c'.repeat(64))
  // Three papers were published but only 'a' had an answer when replaced, so one copy is expected,
  // its id ending in the first twelve characters of the hash.
  const deSetembro = { colecao, ...papel, ciencia: { em: em('2026-10-06') } }
  expect(await guardados('papeis_respondidos')).toMatchObject([{ id: `${id}_aaaaaaaaaaaa`, ...deSetembro }])

  // Os valores voltam ao que eram, e a pessoa responde outra vez ao mesmo papel.
  await publicar('a'.repeat(64), '2026-10-20')
  await publicar('b'.repeat(64))
  // The same hash answered on 6 and 20 October must give two entries, not one overwritten.
  const resumos = await guardados('papeis_respondidos_resumos')
  expect(resumos).toMatchObject([{ ciencia: { em: em('2026-10-06') } }, { ciencia: { em: em('2026-10-20') } }])
  for (const pesado of ['html', 'documento']) expect(resumos[0]).not.toHaveProperty(pesado)

  // Apagada a pessoa, o que ainda estava por guardar não a traz de volta; juntada a outra, é de quem ficou.
  await publicar('d'.repeat(64), '2026-10-21')
  await banco.apagar(`${RAIZ}/funcionarios/ana`)
  await publicar('e'.repeat(64), '2026-10-22')
  // 'd' was answered but replaced after ana was deleted, so the count stays at the two copies of
  // 'a'. Replacing 'e' once fica lists ana in juntouFichas does keep a copy, under fica.
  expect(await guardados('papeis_respondidos')).toHaveLength(2)
  await banco.gravar(`${RAIZ}/funcionarios/fica`, { nome: 'Ana', juntouFichas: ['ana'] })
  await publicar('f'.repeat(64))
  expect((await ler('papeis_respondidos')).filter(({ funcionarioId }) => funcionarioId === 'fica')).toHaveLength(1)
  await banco.apagar(`${RAIZ}/funcionarios/fica`)
  // The check for fica above does not filter by document, so a copy left here would be counted in
  // the next case.
  for (const { id: doPapel } of await ler('papeis_respondidos'))
    await banco.apagar(`${RAIZ}/papeis_respondidos/${doPapel}`)
})

test('de quem mudou de empresa, lê cada papel guardado quem lia o original; e ninguém os escreve', async () => {
  await banco.gravar(`${RAIZ}/funcionarios/bia`, { nome: 'Bia', empresaId: 'nova' })
  const papel = { funcionarioId: 'bia', empresaId: 'antiga', hash: '1' }
  for (const colecao of ['contracheques', 'documentos_publicados']) {
    // The second write changes the hash and drops the answer, which leaves a copy whose id ends in
    // the replaced hash, _1.
    const [respondido, outro] = [
      { ...papel, ciencia: { em: em('2026-10-06') } },
      { ...papel, hash: '2' },
    ]
    for (const dados of [respondido, outro]) await banco.gravar(`${RAIZ}/${colecao}/${colecao}-bia`, dados)
  }
  await gatilhos.esperar()
  for (const empresa of ['antiga', 'nova', 'outra']) {
    // The permission is changed before signing in, so each round's session starts with a single
    // allowed company.
    await banco.mesclar(`${RAIZ}/usuarios/${servidor.uids.RH}`, { permissoes: { empresasPermitidas: [empresa] } })
    const pagina = await entrarNoTeste(servidor, 'RH')
    const le = async (caminho: string) =>
      (await lerDocumento(documentoPorCaminho(pagina.banco, `${RAIZ}/${caminho}`))).exists()
    for (const colecao of ['contracheques', 'documentos_publicados']) {
      const original = await le(`${colecao}/${colecao}-bia`)
      // A payslip follows the company written on it, antiga; a published document follows the
      // employee's current one, nova. Company outra reads neither, and both kept copies must match
      // their original.
      expect(original).toBe(empresa === (colecao === 'contracheques' ? 'antiga' : 'nova'))
      for (const guardados of ['papeis_respondidos', 'papeis_respondidos_resumos'])
        expect(await le(`${guardados}/${colecao}-bia_1`)).toBe(original)
    }
    const guardado = documentoPorCaminho(pagina.banco, `${RAIZ}/papeis_respondidos/contracheques-bia_1`)
    // Refused in all three rounds, including antiga, which can read this copy.
    await expect(gravarDocumento(guardado, papel)).rejects.toMatchObject({ code: 'permission-denied' })
  }
})
