/*
 * Runs everyday queries against the real help content and the real menu, as an administrator sees
 * them, and compares only the first answer. The data is built once, when the module loads: the
 * menu gives the screens, the screens give the tasks, and both feed the help topics. Two searches
 * are tested side by side, the system one and the help one.
 */
import { expect, test } from 'vitest'
import { conteudoDaAjuda } from '@/comunicacao/ajuda/conteudo/conteudo'
import { moduloDasTelas } from '@/comunicacao/ajuda/modulosDaAjuda'
import { buscarTopicos, topicosDaAjuda } from '@/comunicacao/ajuda/topicosDaAjuda'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { agruparPorSecao, itensDaPessoa } from '@/shell/casca/menuDaPessoa'
import { telaFeita } from '@/shell/inicio/salas'
import { salas } from '@/telas'
import { acoesDosArtigos } from './acoesDosArtigos'
import { buscarNoSistema } from './buscarNoSistema'
import { indiceDeTelas } from './telasDaBusca'

/** O que um administrador acha, no conteúdo de verdade. */
const menu = agruparPorSecao(
  itensDaPessoa({ role: 'Admin', permissoes: null, isSuperAdmin: false }).filter(({ key }) => telaFeita(salas, key)),
)
const abre = abridorDeTelas('Admin', null)
/**
 * One screen that opens is enough for an article or lesson to stay.
 */
const dela = ({ telas }: { telas: readonly string[] }) => telas.some(abre)
const artigos = conteudoDaAjuda.ARTIGOS.filter(dela)

const telas = indiceDeTelas(menu.map(({ titulo, itens }) => ({ title: titulo, items: itens })))
const acoes = acoesDosArtigos(artigos, new Map(telas.map(tela => [tela.chave, tela])), { painel: true, central: true })
/**
 * Takes the first item of the first group. Screens come before tasks, so a task is the answer only
 * when no screen was found. Registers are left empty, and a query without results gives undefined.
 */
const noAlto = (consulta: string) => buscarNoSistema({ telas, acoes, cadastros: {} }, consulta)[0]?.itens[0]?.rotulo

const topicos = topicosDaAjuda(
  artigos,
  conteudoDaAjuda.AULAS.filter(dela),
  telas.map(({ chave, rotulo, onde }) => ({ chave, rotulo, modulo: onde })),
  moduloDasTelas,
)
const naAjuda = (consulta: string) => buscarTopicos(consulta, topicos)[0]?.topico.titulo

// Each row brings the search it goes through. The answers are titles from the real content, so
// renaming a screen or a task there also means changing its row here.
test.each([
  ['bater ponto no celular', noAlto, 'Deixar uma pessoa bater ponto pelo celular'],
  ['mandar embora', noAlto, 'Desligar uma pessoa'],
  ['demitir funcionário', naAjuda, 'Desligar uma pessoa'],
  ['férias do funcionário', naAjuda, 'Dar férias a uma pessoa'],
  ['nota fiscal', noAlto, 'Notas fiscais'],
  ['emitir notas fiscais', noAlto, 'Notas fiscais'],
  ['esqueci a senha', noAlto, 'Esqueci a senha: entrar de novo'],
  ['advertência', noAlto, 'Dar uma advertência ou uma suspensão'],
  ['suspender funcionário', noAlto, 'Dar uma advertência ou uma suspensão'],
  ['pagar conta de luz', noAlto, 'Contas a Pagar'],
  ['pagar aluguel', noAlto, 'Contas a Pagar'],
  // Do que sobra, "imprimir" não diz o assunto.
  ['imprimir xpto', noAlto, undefined],
  ['configurar e-mail', noAlto, 'Dizer de que e-mail a empresa escreve'],
  ['configurar email', noAlto, 'Dizer de que e-mail a empresa escreve'],
  ['suspensão', naAjuda, 'Dar uma advertência ou uma suspensão'],
])('a primeira resposta a "%s"', (consulta, achar, resposta) => expect(achar(consulta)).toBe(resposta))
