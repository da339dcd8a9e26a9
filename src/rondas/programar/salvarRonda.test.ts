/*
 * Stores a ronda from which rui's data has been emptied, reopens it as a form, hands it to eva and
 * saves, then checks the stored record. The form read back serves twice, as aoAbrir and as the
 * base of the edited form, so the two differ only by the changes made here.
 */
import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { esvaziar } from '@/cadastro/servidor/esvaziar'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { acesso } from '../acesso'
import type { Ronda } from '../tipos'
import { formularioDaRonda, registroDaRonda } from './formularioDaRonda'
import { salvarRonda } from './salvarRonda'

const { servidor } = await entrarNoAmbienteDeTeste('Operacional')
const CAMINHO = `orgs/${AMBIENTE_DE_TESTE}/rondas/r1`
const cadastro = { clienteDoPosto: () => 'c1', nomeDaPessoa: (id: string) => id }

test('apagada a ficha de quem fazia a ronda, ainda se escolhe outra pessoa para ela', async () => {
  const [rui, bia] = ['rui', 'bia'].map(funcionarioId => ({ funcionarioId, nome: funcionarioId })) as [object, object]
  const daRonda = formularioDaRonda({
    nome: 'Noite',
    postoId: 'p1',
    funcionarioId: 'rui',
    guardas: [rui, bia] as never,
  })
  const registro = registroDaRonda(daRonda, cadastro)
  await servidor.banco.gravar(CAMINHO, esvaziar({ ...registro } as never, acesso.rondas!.esvazia!, 'rui'))

  const guardada = (await servidor.banco.ler<Ronda>(CAMINHO))!
  const aoAbrir = formularioDaRonda(guardada)
  const eva = { funcionarioId: 'eva', nome: 'eva' }
  const form = { ...aoAbrir, funcionarioId: 'eva', guardas: [...aoAbrir.guardas, eva] }
  await salvarRonda({ id: 'r1', form, aoAbrir, cadastro })
  // toMatchObject ignores extra fields but compares arrays by length and order, so a leftover
  // place for rui in guardas or visivelA would fail here.
  expect(await servidor.banco.ler(CAMINHO)).toMatchObject({
    funcionarioId: 'eva',
    guardas: [bia, eva],
    visivelA: ['p1', 'eva', 'bia'],
  })
})
