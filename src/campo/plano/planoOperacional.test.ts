/*
 * Checks the plan rules and the model rules together, from stored data to a revised plan. The
 * inputs are deliberately broken or incomplete, since the readers are expected to repair or drop
 * values instead of throwing.
 */
import { expect, test } from 'vitest'
import { limparModelo, modelosDeOrdem, sugerirModelo } from './modelosDeOrdem'
import { MODELOS_PRONTOS } from './modelosProntos'
import { completarPlanoPeloModelo, pendenciasDoPlano, planoDoContrato, revisarPlano } from './planoOperacional'

/**
 * With no company changes, this is the plain list of system models.
 */
const DO_SISTEMA = modelosDeOrdem([])

// Several phrases fit more than one model, so the cases also pin the order of preference:
// 'Manutenção preventiva' must win over general maintenance, and 'desarmada' contains 'armada' yet
// must not suggest the armed model.
test.each([
  ['Vigilância ARMADA e brigada', 'vigilancia-armada'],
  ['Vigilância desarmada 24h', 'vigilancia-desarmada'],
  ['Bombeiro civil no shopping', 'brigada-emergencia'],
  ['Porteiro 12x36', 'portaria'],
  ['Manutenção preventiva do ar', 'manutencao-preventiva'],
  ['Manutenção predial', 'manutencao-corretiva'],
  ['Apoio logístico', 'servico-geral'],
])('"%s" sugere %s', (palavras, id) => expect(sugerirModelo(palavras, DO_SISTEMA).id).toBe(id))

test('o texto da empresa vai por cima do modelo do sistema, e o que está estragado não vale', () => {
  const estragado = {
    nome: ' ',
    natureza: 'nada',
    sla: { respostaHoras: 0, solucaoHoras: 5 },
    riscos: ['', 'Chuva', 3],
  }
  // The blank name, the unknown nature and the zero response time are each dropped; a deadline
  // pair counts only when both numbers are positive. Among the risks, only the non-blank text
  // survives.
  expect(limparModelo(estragado)).toEqual({ riscos: ['Chuva'] })
  const modelos = modelosDeOrdem([
    { id: 'portaria', escopo: 'Do nosso jeito' },
    { id: 'jardinagem', desativado: true },
    { id: 'nosso', nome: 'Bombeiro de aeródromo', checklist: [{ texto: 'Carro de combate' }] as never },
    { nome: 'Sem id' },
  ])
  // One system model is switched off and one company model is added, so the count is unchanged;
  // the entry without an id adds nothing.
  expect(modelos).toHaveLength(MODELOS_PRONTOS.length)
  expect(modelos.find(({ id }) => id === 'portaria')).toMatchObject({ escopo: 'Do nosso jeito', natureza: 'portaria' })
  expect(modelos.find(({ id }) => id === 'jardinagem')).toBeUndefined()
  expect(modelos.find(({ id }) => id === 'nosso')).toMatchObject({
    proprio: true,
    checklist: [{ texto: 'Carro de combate', obrigatorio: true }],
  })
  // The word still fits the gardening model, but that model is no longer offered, so the general
  // one answers.
  expect(sugerirModelo('jardinagem', modelos).id).toBe('servico-geral')
})

test('um plano estragado se lê, cada valor no lugar ou no padrão', () => {
  const plano = planoDoContrato({
    material: { utiliza: true, lista: '- Sabão\n• Pano; * Rodo' },
    planoOperacional: {
      epis: [{ nome: 'Bota', tipo: 'chapéu' }, { nome: '' }, null],
      implantacao: [{ etapa: 'Visita', prazo: '12/03', feita: 'sim' }],
      contatos: [{ telefone: '199' }, { papel: 'emergencia' }],
      sla: 'rápido',
      rotina: 7,
      revisao: 2.7,
      revisoes: [{ revisao: 0 }, { revisao: 1, mudou: ['Material'] }],
    },
  })
  // Line breaks and semicolons both separate items, and the bullet is removed from each.
  expect(plano.material.map(({ nome }) => nome)).toEqual(['Sabão', 'Pano', 'Rodo'])
  expect(plano).toMatchObject({
    materialAplica: true,
    epis: [{ nome: 'Bota', tipo: 'epi', porPessoa: null }],
    implantacao: [{ prazo: '', feita: false, responsavel: 'contratada' }],
    contatos: [{ telefone: '199', papel: 'outro' }],
    sla: { respostaHoras: null, supervisao: '' },
    rotina: [],
    revisao: 2,
    revisoes: [{ revisao: 1 }],
  })
})

test('o modelo só preenche o que está em branco, e a revisão diz o que mudou', () => {
  const vazio = planoDoContrato({})
  // Contacts appear twice because having no contact and having no emergency phone are separate
  // gaps.
  expect(pendenciasDoPlano(vazio).map(({ secao }) => secao)).toEqual([
    'material',
    'epi',
    'rotina',
    'contatos',
    'contatos',
    'riscos',
    'sla',
  ])
  const portaria = MODELOS_PRONTOS.find(({ id }) => id === 'portaria')!
  // The risk already written must survive, and an explicit refusal of material must keep that list
  // empty.
  const cheio = completarPlanoPeloModelo({ ...vazio, riscos: ['Cão solto'], materialAplica: false }, portaria)
  expect(cheio).toMatchObject({ riscos: ['Cão solto'], material: [], sla: { respostaHoras: 2 } })
  expect(cheio.epis.map(({ tipo }) => tipo)).toEqual(['uniforme', 'uniforme'])
  expect(cheio.rotina.map(({ momento }) => momento)).toEqual([
    'inicio',
    'durante',
    'durante',
    'durante',
    'durante',
    'fim',
  ])
  const revisado = revisarPlano(vazio, cheio, 'Ana', '2027-01-04T12:00:00Z')
  expect(revisado.revisoes[0]).toMatchObject({ revisao: 1, por: 'Ana' })
  expect(revisado.revisoes[0]!.mudou).toContain('Rotina')
  // `toBe` asks for the same object: reading the plan again changes nothing, so no revision may be
  // added.
  expect(revisarPlano(revisado, planoDoContrato({ planoOperacional: revisado }), 'Ana', '')).toBe(revisado)
})
