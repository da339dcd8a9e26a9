import lerQr from 'jsqr'
import { describe, expect, test } from 'vitest'
import { ajustarTexto, escalaDasLinhas, type Trecho } from './desenho/ajustarTexto'
import { coresClarasDaAssinatura } from './desenho/assinaturasClaras'
import { desenhoDaForma } from './desenho/desenhoDaForma'
import { documentoDeImpressao, repartirEmFolhas } from './desenho/documentoDeImpressao'
import { htmlDoCartao, qrEmSvg } from './desenho/htmlDoCartao'
import { normalizarElemento, normalizarModelo } from './modelo/normalizarModelo'
import { faltasLegais, pendenciasDoModelo } from './modelo/pendenciasDoModelo'
import { nomeDeGuerra, valorDoCampo } from './modelo/valorDoCampo'
import { modeloDoPronto, modelosProntos } from './prontos/modelosProntos'
import type { DadosDoCracha } from './tipos'

describe('o que se lê de um modelo guardado', () => {
  // Each row pairs a stored element with the properties expected after reading; null means the
  // element is dropped. The rows cover defaults, the older negrito flag giving way to an explicit
  // peso, a size capped at 40, and colours or image addresses that fall back when they are not
  // acceptable.
  test.each([
    [
      { campo: 'nome' },
      { tipo: 'campo', id: 'e3', face: 'frente', x: 10, largura: 30, tamanho: 3.6, peso: 500, maiusculas: true },
    ],
    [{ tipo: 'campo', campo: 'desconhecido' }, null],
    [{ tipo: 'forma' }, { forma: 'retangulo', preenchimento: '#1e3a8a' }],
    [{ campo: 'rg', negrito: true }, { peso: 800 }],
    [{ campo: 'rg', negrito: true, peso: 450 }, { peso: 450 }],
    [{ campo: 'rg', rotuloTamanho: '' }, { rotuloTamanho: null }],
    [{ campo: 'rg', rotuloTamanho: 99 }, { rotuloTamanho: 40 }],
    [{ campo: 'rg', cor: 'red;position:fixed' }, { cor: '#0f172a' }],
    [{ tipo: 'imagem', imagemUrl: 'https://a.example/x.png' }, { imagemUrl: 'https://a.example/x.png' }],
    [{ tipo: 'imagem', imagemUrl: 'javascript:alert(1)' }, { imagemUrl: null }],
  ])('%j', (guardado, lido) => {
    // The 3 is the element's position in the list, which becomes the id e3 when none was stored.
    const elemento = normalizarElemento(guardado, 3)
    if (lido) expect(elemento).toMatchObject(lido)
    else expect(elemento).toBeNull()
    expect(elemento ?? {}).not.toHaveProperty('negrito')
  })

  test('um modelo estragado abre com os padrões, e a falta de um elemento não muda o id dos outros', () => {
    expect(normalizarModelo(7)).toMatchObject({ id: 'modelo-sem-id', nome: 'Modelo sem nome', alturaMm: 85.6 })
    // The empty first element is dropped, yet the second keeps e1, because ids come from the
    // original position and not from the filtered list. The width of 500 is cut to 300, and the
    // missing height takes the landscape default.
    const lido = normalizarModelo({ orientacao: 'paisagem', larguraMm: 500, campos: [{}, { campo: 'rg' }] })
    expect(lido).toMatchObject({ larguraMm: 300, alturaMm: 54, campos: [{ id: 'e1' }] })
    expect(normalizarElemento({ campo: 'nome', imagemUrl: 'https://a.example/x.png' }, 0)).not.toHaveProperty(
      'imagemUrl',
    )
  })
})

test('os valores que não são um campo da ficha', () => {
  const dados: DadosDoCracha = { funcionario: { nomeMae: 'Rosa', cnvValidade: '2027-03-07' } }
  expect(valorDoCampo('filiacao', dados)).toBe('Rosa')
  expect(valorDoCampo('validade', dados)).toBe('07/03/2027')
  expect(valorDoCampo('foto', dados)).toBe('')
  // The short name joins the first name to the last surname and skips a suffix such as Filho.
  expect(nomeDeGuerra({ nome: 'João Batista Lima Filho' })).toBe('João Lima')
})

describe('modelos prontos', () => {
  const escolha = { cor: '#b45309', nome: '', empresaId: 'e1' }
  test.each(modelosProntos.map(pronto => [pronto.id, pronto] as const))(
    '%s atende ao vigilante e aos outros',
    (_, pronto) => {
      const guarda = modeloDoPronto(pronto, { ...escolha, paraVigilante: true })
      const comum = modeloDoPronto(pronto, { ...escolha, paraVigilante: false })
      expect([faltasLegais(guarda), pendenciasDoModelo(comum)]).toEqual([[], []])
      // Two models made from the same template must not share an element id, so both lists are
      // checked together.
      const ids = [...guarda.campos, ...comum.campos].map(({ id }) => id)
      expect(new Set(ids).size).toBe(ids.length)
    },
  )

  test('o QR chega para a câmera que não foca bem', () => {
    // An element's width is a percentage of the card's width: 25 on a 54 mm card gives 13.5 mm,
    // just above the limit.
    const lados = modelosProntos.flatMap(pronto => {
      const { campos, larguraMm } = modeloDoPronto(pronto, { ...escolha, paraVigilante: true })
      return campos.filter(um => um.campo === 'qrVerificacao').map(({ largura }) => (largura * larguraMm) / 100)
    })
    expect(Math.min(...lados)).toBeGreaterThan(13)
  })

  test('o que está oculto não conta como presente', () => {
    const modelo = modeloDoPronto(modelosProntos[0]!, { ...escolha, paraVigilante: true })
    // Just the cnv is hidden. The test above shows that nothing is missing from the full model, so
    // the single gap reported must come from hiding it.
    const campos = modelo.campos.map(campo => ({ ...campo, oculto: campo.campo === 'cnv' }))
    expect(faltasLegais({ ...modelo, campos }).map(({ campo }) => campo)).toEqual(['cnv'])
  })
})

describe('a letra que cabe na caixa', () => {
  // Each letter measures exactly its font size, so at size 1 a text is as wide as its number of
  // characters.
  const porLetra = ({ texto, tamanho }: Trecho) => texto.length * tamanho
  // Dividing by 0.98 cancels the slack that ajustarTexto takes off the width, leaving round
  // numbers to compare.
  const ajustar = (texto: string, largura: number, altura = 10) =>
    ajustarTexto(
      { valor: { texto, tamanho: 1, peso: 500 }, fonte: 'sistema', espacamento: 0, largura: largura / 0.98, altura },
      porLetra,
    )
  // Eight letters in a width of 6 give 0.75. The twelve of JOSE DE LIMA would give 0.5, below the
  // 0.62 floor, so the text is split: either space leaves a longest line of seven, 6/7 cut to
  // 0.857, and the first split wins the tie. A single long word cannot split and stays at the
  // floor.
  test.each([
    ['cabe', 'ANA LIMA', 8, { escala: 1, linhas: null }],
    ['um pouco menor', 'ANA LIMA', 6, { escala: 0.75, linhas: null }],
    ['em duas linhas; empatadas, a primeira', 'JOSE DE LIMA', 6, { escala: 0.857, linhas: ['JOSE', 'DE LIMA'] }],
    ['uma palavra só', 'INCONSTITUCIONAL', 4, { escala: 0.62, linhas: null }],
  ])('%s', (_, texto, largura, esperado) => expect(ajustar(texto, largura)).toEqual(esperado))

  // A height of 2.3 holds two lines of 1.15 at full size. LIMA REIS is nine wide and fits a width
  // of 6 only from 0.666 down, so steps of 0.02 stop at 0.66. The longest name still needs too
  // many lines at 0.62, and that floor is returned anyway.
  test.each([
    ['cabe em duas', 'ANA LIMA', 1],
    ['pede três, e diminui até voltar a duas', 'ANA DE LIMA REIS', 0.66],
    ['nem assim', 'ANA DE LIMA REIS DO CARMO FILHO NETO', 0.62],
  ])('em várias linhas: %s', (_, texto, esperada) => {
    const valor = { texto, tamanho: 1, peso: 500 }
    const caixa = { fonte: 'sistema', espacamento: 0, largura: 6 / 0.98, altura: 2.3 }
    // toBeCloseTo, because repeated subtraction of 0.02 leaves small rounding errors in the scale.
    expect(escalaDasLinhas({ valor, ...caixa }, porLetra)).toBeCloseTo(esperada)
  })
})

test('onda cheia sem amplitude enche a caixa; só o contorno, é uma reta no meio', () => {
  const onda = { tipo: 'forma', forma: 'onda', amplitude: 0, largura: 100, altura: 20 }
  // With no amplitude the crest lies flat on the bottom edge, 20, and is walked from right to
  // left, hence 100,20 straight after the top corners.
  expect(desenhoDaForma(normalizarElemento(onda, 0)!, 1)).toContain('points="0,0 100,0 100,20 ')
  const contorno = desenhoDaForma(normalizarElemento({ ...onda, contorno: true }, 0)!, 1)
  // Collects the y of each point; a set holding just 10 proves the line is flat at half of the
  // height.
  expect(new Set([...contorno.matchAll(/,(\d+)/g)].map(([, y]) => y))).toEqual(new Set(['10']))
})

describe('o cartão impresso', () => {
  const modelo = (...campos: object[]) => normalizarModelo({ id: 'm', campos })
  const desenhar = (dados: DadosDoCracha, ...campos: object[]) =>
    htmlDoCartao(modelo(...campos), 'frente', { modo: 'emissao', dados, escala: { unidade: 'mm' } })

  test('sem foto, a moldura; sem logo, sem QR ou oculto, nada', () => {
    // A missing photo still draws its frame, while the other empty elements leave no trace in the
    // HTML.
    expect(desenhar({}, { campo: 'foto' })).toContain('FOTO 3x4')
    for (const campo of [
      { campo: 'empresaLogo' },
      { campo: 'qrVerificacao' },
      { campo: 'foto', oculto: true },
      { campo: 'rg' },
    ])
      expect(desenhar({}, campo)).not.toContain('data-el')
    // Capitals must be applied before escaping; the other way round, the entities themselves would
    // be turned into capitals.
    expect(desenhar({ funcionario: { nome: '<b>' } }, { campo: 'nome' })).toContain('&lt;B&gt;')
  })

  test('a assinatura leva o nome e o cargo de quem autentica', () => {
    const dados = {
      assinaturaDataUrl: 'data:image/png;base64,AA==',
      quemAutentica: { nome: 'Helena', cargo: 'Diretora' },
    }
    const html = desenhar(dados, { campo: 'assinatura', largura: 60 })
    expect(html).toMatch(/risco.*Helena · Diretora.*AUTENTICADO PELA EMPRESA/)
  })

  test('num cartão escuro, a assinatura sai na cor clara do desenho; nos outros, na tinta dela', () => {
    const claro = { campo: 'assinatura', cor: '#e2e8f0' }
    const escuro = { campo: 'assinatura', cor: '#0f172a' }
    // The white name is ignored: only the colours of signature elements count, and only light
    // ones.
    expect(coresClarasDaAssinatura(modelo(claro, escuro, { campo: 'nome', cor: '#ffffff' }))).toEqual(['#e2e8f0'])
    const [tinta, clara] = ['data:image/png;base64,AA==', 'data:image/png;base64,BB==']
    const dados = { assinaturaDataUrl: tinta, assinaturasClaras: new Map([['#e2e8f0', clara]]) }
    expect(desenhar(dados, claro)).toContain(clara)
    expect(desenhar(dados, escuro)).toContain(tinta)
  })

  test('o QR se lê também sobre um cartão escuro', () => {
    const link = 'https://sistema.example/cracha/alfa/'.padEnd(79, 'x')
    const html = desenhar({ qrSvg: qrEmSvg(link) }, { campo: 'qrVerificacao' })
    // Reads the left margin, a negative number, and the side of the square from the SVG's viewBox,
    // both in modules.
    const [, margem, lado] = /viewBox="(-\d+) -\d+ (\d+)/.exec(html)!.map(Number)
    const pontos = 4
    const borda = 8
    const largura = (lado! + borda * 2) * pontos
    const imagem = new Uint8ClampedArray(largura * largura * 4)
    // Fills a square of modules at 4 pixels each, touching only red, green and blue. Alpha is set
    // for the whole image at the end.
    const pintar = (x: number, y: number, modulos: number, cor: number) => {
      for (let linha = y * pontos; linha < (y + modulos) * pontos; linha++)
        for (let coluna = x * pontos; coluna < (x + modulos) * pontos; coluna++)
          imagem.fill(cor, (linha * largura + coluna) * 4, (linha * largura + coluna) * 4 + 3)
    }
    // The code's square, quiet margin included, is painted white; the 8 modules around it stay
    // black, like a dark card.
    pintar(borda, borda, lado!, 255)
    // Each M command starts one dark module. Subtracting the negative margin shifts it into the
    // square: with a margin of -4, x = 0 lands at module 12, pixel 48.
    for (const [, x, y] of html.matchAll(/M(\d+) (\d+)/g))
      pintar(Number(x) - margem! + borda, Number(y) - margem! + borda, 1, 0)
    for (let i = 3; i < imagem.length; i += 4) imagem[i] = 255
    expect(lerQr(imagem, largura, largura)?.data).toBe(link)
  })
})

test('a folha: o logo repetido fica escrito uma vez, e nada passa da página', () => {
  const logoDataUrl = `data:image/png;base64,${'A'.repeat(400)}`
  const empresa = { id: 'e1', nome: 'Atalaia', cnpj: '', logoDataUrl }
  const modelo = modeloDoPronto(modelosProntos.find(({ id }) => id === 'frente-e-verso')!, {
    cor: '#123456',
    nome: '',
    empresaId: 'e1',
    paraVigilante: false,
  })
  const pessoas = Array.from({ length: 7 }, (_, i) => ({
    funcionario: { id: `p${i}`, nome: `Pessoa ${i}` },
    fotoUrl: null,
    linkVerificacao: null,
    qrSvg: null,
  }))
  const html = documentoDeImpressao({
    lotes: [{ modelo, empresa, pessoas, assinaturaDataUrl: null, quemAutentica: null }],
    layout: { nomeExibicao: 'Grupo' },
    emissaoISO: '2026-12-27',
  })
  expect(html).toContain('<title>Crachás — Atalaia</title>')
  // Two pieces after the split mean that the logo's data occurs exactly once.
  expect(html.split(logoDataUrl)).toHaveLength(2)
  // Seven people with two faces each make 14 cards, and three pairs to a sheet spread them as 3 +
  // 3 + 1.
  expect(html.match(/class="cracha /g)).toHaveLength(14)
  expect(html.match(/class="folha"/g)).toHaveLength(3)
  const par = { largura: 54, altura: 85.6 }
  // Three cards of 54 mm fit in a row and three rows in a sheet, so the tenth card opens a second
  // sheet.
  expect(repartirEmFolhas(Array(10).fill(par)).map(folha => folha.map(({ length }) => length))).toEqual([
    [3, 3, 3],
    [1],
  ])
})

test('as faces que não cabem lado a lado na folha saem uma depois da outra', () => {
  const modelo = normalizarModelo({
    larguraMm: 100,
    alturaMm: 140,
    campos: [{ campo: 'nome' }, { campo: 'nome', face: 'verso' }],
  })
  const pessoas = [{ funcionario: { id: 'p', nome: 'Ana' }, fotoUrl: null, linkVerificacao: null, qrSvg: null }]
  const empresa = { id: 'e1', nome: 'Atalaia', cnpj: '' }
  const lotes = [{ modelo, empresa, pessoas, assinaturaDataUrl: null, quemAutentica: null }]
  const html = documentoDeImpressao({ lotes, layout: null, emissaoISO: '2026-12-27' })
  // Side by side the two faces would need at least 200 mm, so each takes a row of its own.
  expect(html.match(/class="fileira"/g)).toHaveLength(2)
})
