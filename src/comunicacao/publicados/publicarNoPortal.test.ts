import { AMBIENTE_DE_TESTE } from '@nuvem/servidor/paraTestes'
import { expect, test, vi } from 'vitest'
import { assinaturasDoPapel } from '@/data/papel/blocos'
import { montarPapel } from '@/data/papel/documentoLayout'
import { entrarNoAmbienteDeTeste } from '@/sessao/paraTestes'
import { type DocumentoPublicado, idDoDocumentoPublicado, planejarPublicacao } from './publicado'
import { publicarNoPortal } from './publicarNoPortal'
import { oRespondidoOuODeAgora } from './useCopiasRespondidas'

let aoLer: (() => Promise<void>) | undefined
vi.mock('@/data/leituras/umaVez', async original => {
  const real = await original<typeof import('@/data/leituras/umaVez')>()
  const lerUmaVez = async (...pedido: Parameters<typeof real.lerUmaVez>) => {
    const lidos = await real.lerUmaVez(...pedido)
    const fazer = aoLer
    aoLer = undefined
    await fazer?.()
    return lidos
  }
  return { ...real, lerUmaVez }
})

const RAIZ = `orgs/${AMBIENTE_DE_TESTE}`
const LOGO = 'data:image/png;base64,AAAA'
const AVISO = {
  funcionarioId: 'ana',
  empresaId: 'e1',
  tipo: 'aviso_ferias' as const,
  referencia: '2026-06-01',
  titulo: 'Aviso',
  html: `<img src="${LOGO}"/>Férias`,
  logoDataUrl: LOGO,
  publicadoPor: 'u1',
}

const { servidor } = await entrarNoAmbienteDeTeste('RH')

test('publicar de novo sem mudança não apaga a resposta; com mudança, pede outra e guarda a antiga', async () => {
  const id = idDoDocumentoPublicado('aviso_ferias', 'e1', '2026-06-01', 'ana')
  const guardado = () => servidor.banco.ler<DocumentoPublicado>(`${RAIZ}/documentos_publicados/${id}`)
  expect(await publicarNoPortal(AVISO)).toBe('publicado')
  expect((await guardado())?.html).toBe('<img src="tarvo-logo-da-empresa:"/>Férias')

  const ciencia = { resposta: 'concordo' as const, em: '2026-05-02' }
  await servidor.banco.mesclar(`${RAIZ}/documentos_publicados/${id}`, { ciencia })
  // O papel diz o mesmo de um ponto que mudou: a resposta fica, e sabe-se de que ponto é.
  expect(await publicarNoPortal({ ...AVISO, retrato: 'abcd' })).toBe('igual')
  expect(await guardado()).toMatchObject({ ciencia, retrato: 'abcd' })

  expect(await publicarNoPortal({ ...AVISO, html: 'Férias em julho' })).toBe('publicado')
  expect((await guardado())?.ciencia ?? null).toBeNull()
  const [copia] = await servidor.banco.buscar(`${RAIZ}/respostas_dos_publicados`)
  expect(copia).toMatchObject({ funcionarioId: 'ana', ciencia: null })
  expect(copia).not.toHaveProperty('html')
  expect(await servidor.banco.buscar(`${RAIZ}/portal_respostas_anteriores`)).toMatchObject([
    { documentoId: id, ciencia },
  ])
})

test('um papel de quatrocentas mil letras, com as suas imagens, publica-se inteiro', async () => {
  const html = `${'<p>Férias</p>'.repeat(10_000)}<img src="data:image/png;base64,${'B'.repeat(270_000)}"/>`
  expect(await publicarNoPortal({ ...AVISO, funcionarioId: 'eva', html })).toBe('publicado')
  const [papel] = await servidor.banco.buscar<DocumentoPublicado>(`${RAIZ}/documentos_publicados`, {
    filtros: [['funcionarioId', '==', 'eva']],
  })
  expect(papel?.html === html).toBe(true)
})

test('a resposta que chega enquanto se publica também se guarda', async () => {
  const papel = { ...AVISO, funcionarioId: 'bia' }
  await publicarNoPortal(papel)
  const ciencia = { resposta: 'discordo', em: '2026-05-03' }
  const id = idDoDocumentoPublicado('aviso_ferias', 'e1', '2026-06-01', 'bia')
  aoLer = () => servidor.banco.mesclar(`${RAIZ}/documentos_publicados/${id}`, { ciencia }).then(() => {})
  expect(await publicarNoPortal({ ...papel, html: 'Férias em agosto' })).toBe('publicado')
  const guardadas = await servidor.banco.buscar(`${RAIZ}/portal_respostas_anteriores`, {
    filtros: [['documentoId', '==', id]],
  })
  expect(guardadas).toMatchObject([{ ciencia }])
})

test('outro cabeçalho, a hora que ele imprime ou a altura que ele toma não pedem outra resposta; um dia trocado, sim', () => {
  const ponto = (entrada: string, emitidoEm: string, cabecalho: object | null) =>
    montarPapel({
      relatorio: 'espelho-ponto',
      marca: { empresa: 'Alfa' },
      titulo: 'Espelho',
      corpo: `<div style="--linha:${cabecalho ? 5 : 6}mm"><table><tbody><tr><td>${entrada}</td><td><div>18:00</div></td></tr></tbody></table></div>`,
      rodape: cabecalho && 'Emitido pelo sistema',
      emitidoEm,
      layout: cabecalho as never,
    })
  const comHora = { topo: { elementos: [{ id: 'h', tipo: 'texto', conteudo: '{{hora}}' }] } }
  const guardado = { hash: 'antigo', html: ponto('08:00', '2026-05-02T10:00:00Z', null), ciencia: null, abertoEm: null }
  const plano = (html: string) =>
    planejarPublicacao([{ ...AVISO, id: 'd', hash: 'novo', html }], new Map([['d', guardado]]))
  expect(plano(ponto('08:00', '2026-05-03T11:00:00Z', comHora)).iguais).toBe(1)
  expect(plano(ponto('08:10', '2026-05-02T10:00:00Z', null)).publicar).toHaveLength(1)
})

test('imprime-se o espelho que a pessoa respondeu, com a resposta no lugar da assinatura; com outro ponto, o de agora', async () => {
  const papel = (posto: string, entrada: string) =>
    montarPapel({
      relatorio: 'espelho-ponto',
      marca: { empresa: 'Alfa', logoDataUrl: LOGO },
      titulo: 'Espelho',
      corpo: `<div class="quem"><div><span>Posto</span><b>${posto}</b></div></div><p>${entrada}</p>${assinaturasDoPapel(
        [
          { nome: 'Ana', dicaVazio: 'assinatura e data', respondeNoPortal: true },
          { nome: 'Alfa', dicaVazio: 'pela empresa' },
        ],
      )}`,
    })
  const espelho = { ...AVISO, tipo: 'espelho' as const, referencia: '2026-11', html: papel('Portaria', '08:00') }
  await publicarNoPortal(espelho)
  const id = idDoDocumentoPublicado('espelho', 'e1', '2026-11', 'ana')
  const ciencia = { resposta: 'ressalva' as const, ressalva: 'No dia 5 saí às 19h', em: '2026-12-03T11:12:00Z' }
  await servidor.banco.mesclar(`${RAIZ}/documentos_publicados/${id}`, { ciencia })
  const copia = { colecao: 'documentos_publicados', id, documentoId: id, tipo: 'espelho', ciencia }
  const impresso = await oRespondidoOuODeAgora(papel('Doca', '08:00'), [copia], LOGO)
  expect(impresso).toContain('Portaria')
  expect(impresso).toContain(LOGO)
  expect(impresso.replace(/<[^>]+>/g, '|')).toMatch(
    /\|Ana\|+Concordou com ressalva em 03\/12\/2026 às 08:12, no Portal do Colaborador\|+No dia 5 saí às 19h\|+Código \w{12}\|+Alfa\|+pela empresa/,
  )
  const outro = papel('Doca', '08:10')
  expect(await oRespondidoOuODeAgora(outro, [copia], LOGO)).toBe(outro)
})

test('o limite do portal se mede em bytes', () => {
  const documento = { ...AVISO, id: 'd', hash: 'h' }
  const grandes = (html: string) => planejarPublicacao([{ ...documento, html }], new Map()).grandes
  expect(grandes('é'.repeat(450_000))).toEqual([])
  expect(grandes('é'.repeat(450_001))).toEqual(['ana'])
})
