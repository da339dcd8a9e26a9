import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test } from 'vitest'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { lerDadosDosPapeis } from './lerDadosDosPapeis'

const { servidor } = await entrarNoAmbienteDeTeste('RH')

test('a noite que começa mais cedo desde janeiro não muda as horas do papel de dezembro', async () => {
  const dp = `orgs/${AMBIENTE_DE_TESTE}/config/dp`
  await servidor.banco.gravar(dp, { noturno: { inicioMin: 22 * 60 } })
  await servidor.banco.mesclar(dp, { noturno: { inicioMin: 21 * 60 }, valeDesde: '2027-01-01' })
  const noiteEm = async (mes: string) => {
    const periodo = { de: `${mes}-01`, ate: `${mes}-31` }
    return (await lerDadosDosPapeis({ tipo: 'cliente', alvoId: 'lago' }, periodo, 'funcionarios')).noturno?.inicioMin
  }
  expect([await noiteEm('2026-12'), await noiteEm('2027-01')]).toEqual([22 * 60, 21 * 60])
})
