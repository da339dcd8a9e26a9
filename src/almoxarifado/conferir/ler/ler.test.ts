/*
 * Checks the plain rules behind the reading screen: what a code names, which proof is missing,
 * what is said after an action and which field a refusal belongs to. The fixtures are built to
 * collide, with a shared old code and a barcode equal to a bem's number, so that precedence and
 * ambiguity are tested as well as simple matches. Most cases are table rows, each giving the input
 * and the exact outcome.
 */
import { expect, test } from 'vitest'
import type { AcaoDoBem, FormularioDaAcao } from '../../bens/acoes'
import type { ResultadoDoPasso } from '../../comprovar/decisaoDoRosto'
import { qrDaEtiquetaDoItem, qrDoComprovante } from '../../saldos/codigos'
import type { Ativo } from '../../tipos'
import type { RegrasDaEntrega } from '../../tiposDoMaterial'
import { campoDoErro, faltaDaProva, provaDaAcao, textoDaAcao } from './acaoNoBem'
import { type CodigoNaRua, lerCodigo } from './lerCodigo'

const radio: Ativo = { id: 'r', patrimonio: 'PAT-0001', categoria: 'Rádio HT' }
const arma: Ativo = { id: 'a', patrimonio: 'PAT-0002', categoria: 'Arma de fogo' }
/**
 * Two bens share the old code "77-A", so typing "77a" matches both and must give a reason instead
 * of picking one.
 */
const repetidos: Ativo[] = ['c', 'd'].map(id => ({ id, patrimonio: id, categoria: 'Rádio HT', codigoAntigo: '77-A' }))
/**
 * Has the shape of a bem's label but names none in the list, so the answer carries a reason and
 * not just the code.
 */
const DE_OUTRA = 'https://outra.exemplo/app/equipamentos?bem=x'
/**
 * The barcode equals the radio's number without its hyphen. The row "PAT0001" therefore passes
 * only if bens are searched before items.
 */
const itens = [{ id: 'bota', nome: 'Bota', codigo: 'EPI-002', codigoBarras: 'PAT0001' }]

// A label for an item that is not in the list, or the code of a comprovante, ends as "nao-achou"
// without a motivo. A typed item code matches in lower case and gives tamanho null.
test.each<[string, CodigoNaRua]>([
  ['PAT-0001', { tipo: 'bem', id: 'r' }],
  ['PAT0001', { tipo: 'bem', id: 'r' }],
  [qrDaEtiquetaDoItem('bota', '40'), { tipo: 'item', itemId: 'bota', tamanho: '40' }],
  [qrDaEtiquetaDoItem('apagado'), { tipo: 'nao-achou', codigo: 'ALMOX-ITEM|apagado' }],
  [qrDoComprovante('d1'), { tipo: 'nao-achou', codigo: 'ALMOX-DOC|d1' }],
  ['epi-002', { tipo: 'item', itemId: 'bota', tamanho: null }],
  ['77a', { tipo: 'nao-achou', codigo: '77a', motivo: '2 bens têm o código “77a”. Procure pelo tipo ou pela série.' }],
  [DE_OUTRA, { tipo: 'nao-achou', codigo: DE_OUTRA, motivo: 'Esta etiqueta não é de nenhum bem desta empresa.' }],
  [' nada ', { tipo: 'nao-achou', codigo: 'nada' }],
])('"%s" na rua', (texto, esperado) => {
  expect(lerCodigo(texto, { ativos: [radio, arma, ...repetidos], itens })).toEqual(esperado)
})

/**
 * Turns on every proof used here. The type is written in lower case while the arma's category is
 * "Arma de fogo", so the match must ignore case.
 */
const COM_ROSTO: RegrasDaEntrega = {
  assinaturaNaEntrega: 'rosto',
  rostoNaBaixaEAjuste: true,
  fotoComprovacaoTipos: ['arma de fogo'],
}
/**
 * The face matches but there is no photo, and it must still clear the photo demand for the arma.
 */
const passo: ResultadoDoPasso = {
  confirmacao: { resultado: 'confere', em: '2026-03-10T18:00:00Z', aparelho: 'iPhone' },
  foto: null,
}

// The radio's delivery asks for the face under these rules and still expects null, because a
// handover does not wait for it. Transferring the arma asks for nothing.
test.each<[AcaoDoBem, Ativo, string | null]>([
  ['baixa', radio, 'confirme pelo rosto antes de dar baixa'],
  ['entregar', radio, null],
  ['entregar', arma, 'pede a foto do momento'],
  ['devolver', arma, 'pede a foto do momento'],
  ['transferir', arma, null],
])('sem o passo, "%s" de %o', (acao, bem, frase) => {
  const falta = faltaDaProva(acao, provaDaAcao(acao, bem, COM_ROSTO), null)
  if (frase) expect(falta).toContain(frase)
  else expect(falta).toBeNull()
  // The same action and bem with the step done must never be held back.
  expect(faltaDaProva(acao, provaDaAcao(acao, bem, COM_ROSTO), passo)).toBeNull()
})

const ana = { id: 'ana', nome: 'Ana' }
const portaria = { id: 'p', nome: 'Portaria' }

// The first row has both a signature and a matching face, and the signature must win. The second
// drops the signature, leaving the face to vouch for the termo.
test.each<[AcaoDoBem, FormularioDaAcao, ResultadoDoPasso | null, string, string | undefined]>([
  ['entregar', { pessoa: ana, assinatura: 'x' }, passo, 'Entregue a Ana, com termo assinado.', 'Com Ana'],
  ['passar', { pessoa: ana }, passo, 'Entregue a Ana, com o termo confirmado pelo rosto.', 'Com Ana'],
  ['entregar', { pessoa: ana }, null, 'Entregue a Ana, sem termo.', 'Com Ana'],
  ['devolver', { posto: portaria, volta: 'posto' }, null, 'Recebido de volta para Portaria.', 'Posto: Portaria'],
  ['devolver', {}, null, 'Recebido de volta no almoxarifado.', 'Almoxarifado'],
  ['conferir', {}, null, 'Conferido hoje.', undefined],
])('o que se diz depois de "%s"', (acao, form, doPasso, texto, previsto) => {
  // Adds previsto to the expected object only when the row has one, as "conferir" does not.
  expect(textoDaAcao(acao, form, doPasso)).toEqual({ texto, ...(previsto && { previsto }) })
})

test('cada frase vai para o campo de que fala', () => {
  // The last sentence mentions no field and must give null, so that it is shown as a general
  // error.
  const frases = ['Escolha quem recebe.', 'Escolha o posto.', 'Escolha o motivo da baixa.', 'Já está com Ana.']
  expect(frases.map(campoDoErro)).toEqual(['pessoa', 'posto', 'motivo', null])
})
