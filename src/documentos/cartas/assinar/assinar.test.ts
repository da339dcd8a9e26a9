/*
 * Checks the rules of sending a letter without a browser or a database. The cases follow the data:
 * a plan is validated, its people get places on the page, and both become a draft envelope or a
 * list of problems. The last case covers the contacts suggested from the client's record. A few
 * shared constants and the plano helper provide a valid base, and each case changes only what it
 * is about.
 */
import { expect, test } from 'vitest'
import type { CapacidadesDeEnvio } from '@/assinaturas/tipos'
import type { Funcionario } from '@/cadastro/tipos'
import { cartaDeExemplo } from '../cartaDeExemplo'
import { contatosDoClienteParaCarta } from './contatosDoClienteParaCarta'
import {
  type EmpresaNoEnvio,
  lugaresDaCarta,
  novoParticipante,
  type PlanoDaCarta,
  validarPlanoDaCarta,
} from './planoDaCarta'
import { rascunhoDaCarta } from './rascunhoDaCarta'

const FICHA = { id: 'ana', nome: 'Ana Lima', email: 'ana@x.example', status: 'Ativo' } as Funcionario
const EMPRESA: EmpresaNoEnvio = {
  nome: 'Rui Castro',
  email: 'rui@guarda.example',
  cargo: '',
  setorId: 'dir',
  setorNome: 'Diretoria',
  usuarioId: 'u1',
}
const CAPACIDADES: CapacidadesDeEnvio = {
  canais: [{ canal: 'email', disponivel: true }],
  links: [
    { canal: 'email', disponivel: true },
    { canal: 'painel', disponivel: true },
    { canal: 'link', disponivel: true },
  ],
}

/**
 * Fixed ids let the expectations below name each signer.
 */
const ana = novoParticipante('colaborador', { id: 'p-ana' })
const empresa = novoParticipante('empresa', { id: 'p-emp' })
const carla = novoParticipante('cliente', { id: 'p-carla', nome: 'Carla', email: 'carla@cliente.example' })
const plano = (mudanca: Partial<PlanoDaCarta>): PlanoDaCarta => ({
  pedido: 'ciencia',
  ordem: 'paralela',
  fila: [ana],
  ...mudanca,
})

test('o plano diz o que falta', () => {
  // The collaborator may merely receive a copy, as long as somebody else responds; the first two
  // cases differ only in Carla's presence.
  const copia = { ...ana, como: 'copia' } as const
  // Each case pairs a change with the exact messages expected, in order. Ana plus six times Carla
  // makes the 7 respondents in the message. The name ' Al ' is refused, yet it still labels the
  // next two messages, trimmed to (Al).
  const casos: [Partial<PlanoDaCarta>, RegExp[]][] = [
    [{ fila: [copia, carla] }, []],
    [{ fila: [copia] }, [/^Ao menos uma pessoa/]],
    [{ fila: [carla] }, [/^A carta é do colaborador/]],
    [{ fila: [ana, ana] }, [/^A carta é do colaborador/]],
    [{ fila: [ana, empresa, empresa] }, [/^A empresa aparece uma vez só/]],
    [{ fila: [ana, ...Array(6).fill(carla)] }, [/ 7 pessoas estão respondendo/]],
    [
      { fila: [ana, { ...carla, nome: ' Al ', email: 'carla@', celular: '99' }] },
      [/^Do cliente: escreva o nome/, /\(Al\): e-mail inválido/, /\(Al\): celular inválido/],
    ],
    [{ fila: [ana, { ...carla, como: 'copia', email: '' }] }, [/o link da cópia\.$/]],
  ]
  for (const [mudanca, frases] of casos) {
    const problemas = validarPlanoDaCarta(plano(mudanca))
    // The length is checked too, so an extra message fails the case even when the expected ones
    // match.
    expect(problemas).toHaveLength(frases.length)
    for (const [i, frase] of frases.entries()) expect(problemas[i]).toMatch(frase)
  }
})

test('os lugares saem na ordem do papel, e cada um é o campo de quem o ocupa', () => {
  // The fila starts with the client on purpose: places come out as company, collaborator, client,
  // whatever order people were added in. EMPRESA has an empty cargo, so its place shows 'Setor
  // Diretoria' instead.
  const lugares = lugaresDaCarta(plano({ fila: [carla, ana, empresa] }), { colaborador: 'Ana Lima', empresa: EMPRESA })
  expect(lugares.map(({ lugar }) => [lugar.papel, lugar.resposta, lugar.cargo])).toEqual([
    ['empresa', 'assinatura', 'Setor Diretoria'],
    ['colaborador', 'ciencia', ''],
    ['cliente', 'ciencia', ''],
  ])

  // Two orders meet here. Signers keep the fila order, so Carla is 1, the company 2 and Ana 3,
  // while the fields follow the order on paper. The three places start at x 0, 0.3 and 0.6, so the
  // company gets 0, Ana 0.3 and Carla 0.6. The company's signer takes idDaEmpresa, 'e-rui', in
  // place of the row's id 'p-emp'.
  const feito = rascunhoDaCarta({
    carta: cartaDeExemplo(),
    ficha: FICHA,
    empresa: EMPRESA,
    capacidades: CAPACIDADES,
    plano: plano({ ordem: 'sequencial', fila: [carla, empresa, ana] }),
    caminho: 'orgs/x/assinaturas/rascunhos/u/carta1.pdf',
    arquivoId: 'carta1',
    idDaEmpresa: 'e-rui',
    lugares: [1, 2, 3].map(i => ({ marca: `assinatura_${i}`, pagina: 1, x: (i - 1) * 0.3, y: 0.8, w: 0.2, h: 0.05 })),
  })
  expect(feito).toMatchObject({
    rascunho: {
      modo: 'ciencia',
      prazoDias: 12,
      origem: { tipo: 'papel', relatorio: 'carta-apresentacao', funcionarioId: 'ana' },
      signatarios: [
        { id: 'p-carla', ordem: 1 },
        { id: 'e-rui', ordem: 2, canalDoLink: 'painel', usuarioId: 'u1' },
        { id: 'p-ana', ordem: 3, funcionarioId: 'ana' },
      ],
      campos: [
        { signatarioId: 'e-rui', x: 0, w: 0.2 },
        { signatarioId: 'p-ana', x: 0.3, w: 0.2 },
        { signatarioId: 'p-carla', x: 0.6, w: 0.2 },
      ],
    },
  })
})

test('uma carta só vai assinar uma vez, ainda que outra janela já estivesse aberta', () => {
  const assinatura = { envelopeId: 'a1', enviadaEmISO: '', enviadaPor: 'Rui' }
  const carta = { ...cartaDeExemplo(), assinatura }
  // Neither a plan nor capabilities are given, and toEqual accepts no second message: the existing
  // envelope alone settles the answer.
  const feito = rascunhoDaCarta({
    carta,
    ficha: FICHA,
    caminho: 'a/carta1.pdf',
    arquivoId: 'carta1',
    idDaEmpresa: 'e1',
  })
  expect(feito).toEqual({ problemas: ['Esta carta já foi enviada para assinatura.'] })
})

test('quem não tem por onde receber, na sua vez, impede o envio', () => {
  const semContato = { ...FICHA, email: '' }
  const so = (celular: string): Funcionario => ({ ...semContato, celular }) as Funcionario
  // Adds whatsapp to the available channels, so that a refusal over a phone number cannot come
  // from the channel being unavailable.
  const enviar = (ficha: Funcionario, mudanca: Partial<PlanoDaCarta>, comEmpresa?: EmpresaNoEnvio) =>
    rascunhoDaCarta({
      carta: cartaDeExemplo(),
      ficha,
      empresa: comEmpresa,
      capacidades: { ...CAPACIDADES, canais: [...CAPACIDADES.canais, { canal: 'whatsapp', disponivel: true }] },
      plano: plano(mudanca),
      caminho: 'a/carta1.pdf',
      arquivoId: 'carta1',
      idDaEmpresa: 'e1',
    })
  // Reduces the result to its first problem, or 'vai' when a draft came out.
  const frase = (feito: ReturnType<typeof enviar>) => ('problemas' in feito ? feito.problemas[0] : 'vai')
  expect(frase(enviar(semContato, {}))).toMatch(/^A ficha não tem e-mail nem celular/)
  expect(frase(enviar({ ...FICHA, status: 'Desligado' }, {}))).toMatch(/^A pessoa já saiu da empresa/)
  expect(frase(enviar(semContato, { fila: [{ ...ana, como: 'copia' }, carla] }))).toMatch(/: a cópia vai por e-mail/)
  // The same two people and the same phone-only record pass in parallel but fail in sequence,
  // where Ana comes second and has to be reached when her turn arrives.
  expect(frase(enviar(so('21999990000'), { fila: [carla, ana] }))).toBe('vai')
  expect(frase(enviar(so('21999990000'), { ordem: 'sequencial', fila: [carla, ana] }))).toMatch(/na vez dele/)
  expect(frase(enviar(FICHA, { fila: [ana, empresa] }))).toMatch(/^Escolha o setor e quem assina/)
  // The company's signer has Ana's address in different case, which must still count as the same
  // person.
  expect(frase(enviar(FICHA, { fila: [ana, empresa] }, { ...EMPRESA, email: 'ANA@x.example' }))).toMatch(
    /não assina a própria carta — escolha outro responsável/,
  )
})

test('as pessoas do cliente aparecem uma vez, e o contato principal completa a sua', () => {
  // The same address in two sectors, differing only in case, must give one contact. The main
  // contact shares it too, so its phone is added to that entry instead of creating another.
  const contatosPorSetor = {
    dp: { contatos: [{ email: 'rh@c.example' }] },
    operacoes: { contatos: [{ email: 'RH@c.example' }] },
  }
  const principal = { contatoNome: 'Carla Dias', email: 'rh@c.example', telefone: '(21) 99999-0000' }
  const juntos = contatosDoClienteParaCarta(principal, { contatosPorSetor })
  expect(juntos).toHaveLength(1)
  expect(juntos[0]).toMatchObject({ email: 'rh@c.example', celular: expect.stringContaining('999990000') })
  // Without an e-mail, the number 2133334444 is not enough to make a suggestion, so the list is
  // empty.
  expect(contatosDoClienteParaCarta({ contatoNome: 'Carla', telefone: '2133334444' }, null)).toEqual([])
  // With no contacts by sector, the main contact stands alone under the key 'principal'.
  expect(contatosDoClienteParaCarta(principal, null)).toMatchObject([{ chave: 'principal', nome: 'Carla Dias' }])
})
