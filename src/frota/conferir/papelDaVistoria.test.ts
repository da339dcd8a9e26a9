/*
 * Prints an inspection from raw data through to HTML, checking that foreign photos stay out, that
 * typed text is escaped and that the file name carries the local day.
 */
import { expect, it } from 'vitest'
import { montarPapel } from '@/data/papel/documentoLayout'
import { caminhoDaFotoDaVistoria } from '../fotos/caminhos'
import { lerVistoria } from '../regras/vistoria'
import { nomeDoPdfDaVistoria, papelDaVistoria } from './papelDaVistoria'

it('o termo só leva as fotos que são mesmo desta vistoria', () => {
  const sua = caminhoDaFotoDaVistoria('alfa', 'ana', 'v1', 'capo_1')
  // Another driver and another inspection, yet listed among this one's photos. Its image is also
  // supplied below, so only the ownership check can keep it out.
  const deOutra = caminhoDaFotoDaVistoria('alfa', 'bia', 'v9', 'capo_1')
  const vistoria = lerVistoria(
    {
      tipo: 'Devolução',
      placa: 'ABC1D23',
      em: '2026-06-10T02:00:00Z',
      motoristaUid: 'ana',
      observacoes: '<script>x</script>',
      km: 10,
      partes: { capo: { situacao: 'avaria', avarias: ['amassado'], fotos: [sua, deOutra] } },
    },
    'v1',
  )
  const html = montarPapel(
    papelDaVistoria({
      vistoria,
      marca: { empresa: 'Casa' },
      fotos: new Map([
        [sua, 'data:image/jpeg;base64,SUA'],
        [deOutra, 'data:image/jpeg;base64,OUTRA'],
      ]),
      qr: '',
      uso: null,
      assinaturas: new Map(),
      emitidoEm: '2026-06-10T15:00:00Z',
    }),
  )
  expect(html).toContain('base64,SUA')
  expect(html).not.toContain('base64,OUTRA')
  expect(html).toContain('&lt;script&gt;x')
  // 02:00 UTC on 10 June is still 23:00 on the 9th in Brasília, hence 09-06 in the name.
  expect(nomeDoPdfDaVistoria(vistoria)).toBe('vistoria-devolucao-ABC1D23-09-06-2026.pdf')
})
