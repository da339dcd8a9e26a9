import { existsSync, readdirSync } from 'node:fs'
import { entradaDe } from '@ferramentas/base/entradas'
import type { ServidorProprio } from '@ferramentas/base/servidorProprio'
import { assentar } from '@ferramentas/percursos/assentar'
import {
  barreiras,
  letrasQueNaoEncolhem,
  linhasAVista,
  paradasMudas,
  sobraParaOLado,
  valoresCortados,
  vigiar,
} from '@ferramentas/percursos/defeitos'
import { navegar } from '@ferramentas/percursos/gestos'
import { envelhecer } from '@ferramentas/percursos/navegadorAntigo'
import { percurso, RAIZ } from '@ferramentas/percursos/percurso'
import { expect, type Page } from '@playwright/test'
import { abasDaCentral } from '@/contador/ativar/abas'
import { catalogoDasTelas } from '@/contador/catalogo'
import { abrirComoContador } from '@/contador/paraPercursos'
import { TELAS_DO_PORTAL } from '@/portal/moldura/telasDoPortal'
import { lerConta, montarAtor } from '@/sessao/permissoes/ator'
import { abridorDeTelas } from '@/sessao/permissoes/decidir'
import { telasDoSistema } from '@/sessao/permissoes/registro'
import type { Grupo, PerfilDeUsuario } from '@/sessao/tipos'
import type { Salas } from '@/shell/inicio/salas'

const CELULAR = 360
const LARGURAS = [1280, CELULAR]
/** Quantas linhas de uma lista se veem mal a tela abre, se ela as tem. */
const LINHAS_A_VISTA = { computador: 6, celular: 1 }

/** Cada percurso paga um servidor e uma entrada: quem abre poucas telas as vê todas num só. */
const PERCURSOS_DE = { admin: 3, rh: 2, financeiro: 2, operacoes: 1, cliente: 1, colaborador: 1 }
/**
 * Abrem telas que o Admin também abre: as barreiras que elas tenham já se procuraram com ele, e num navegador antigo. Estes
 * abrem-nas num de hoje.
 */
const DEPOIS_DO_ADMIN = ['rh', 'financeiro', 'operacoes']
const PRAZO_POR_TELA_MS = 45_000

/** `TELAS=ponto,funcionarios`: só as destas salas e as destas chaves. */
const PEDIDAS = process.env.TELAS?.split(',')

async function telasFeitas(): Promise<string[]> {
  const chaves: string[] = []
  for (const nome of readdirSync('src').filter(nome => existsSync(`src/${nome}/telas.ts`))) {
    const { sala }: { sala: Partial<Salas> } = await import(`./${nome}/telas.ts`)
    chaves.push(...Object.keys(sala.telas ?? {}).filter(key => PEDIDAS?.some(p => p === nome || p === key) ?? true))
  }
  return chaves
}

async function queEstaPessoaAbre(servidor: ServidorProprio, como: string): Promise<(key: string) => boolean> {
  const { banco, contas } = servidor.meios
  const entrada = entradaDe(servidor, como)
  const { uid } = (await contas.lerPorEmail('email' in entrada ? entrada.email : ''))!
  const { role, permissoes } = montarAtor({
    conta: lerConta({ uid, email: null, anonima: false, marcas: {}, daEquipe: false }),
    orgId: '',
    perfil: await banco.ler<PerfilDeUsuario>(`${RAIZ}/usuarios/${uid}`),
    grupos: await banco.buscar<Grupo>(`${RAIZ}/grupos`),
  })
  return abridorDeTelas(role, permissoes)
}

async function defeitosNaLargura(pagina: Page, width: number, julgar: boolean): Promise<string[]> {
  const defeitos: string[] = []
  const sobra = await sobraParaOLado(pagina)
  if (sobra > 0) defeitos.push(`sobram ${sobra} pontos para o lado em ${width}`)
  const { vistas, todas } = await linhasAVista(pagina)
  const bastam = LINHAS_A_VISTA[width === CELULAR ? 'celular' : 'computador']
  if (vistas < Math.min(bastam, todas)) defeitos.push(`só ${vistas} de ${todas} linhas da lista à vista em ${width}`)
  for (const valor of await valoresCortados(pagina)) defeitos.push(`cortado em ${width}: ${valor}`)
  for (const texto of await letrasQueNaoEncolhem(pagina)) defeitos.push(`no Safari não encolhe em ${width}: ${texto}`)
  if (!julgar) return defeitos
  for (const barreira of await barreiras(pagina)) defeitos.push(`barreira em ${width}: ${barreira}`)
  for (const parada of await paradasMudas(pagina)) defeitos.push(`o Tab para sem se ouvir nada em ${width}: ${parada}`)
  return defeitos
}

async function defeitosDe(pagina: Page, enderecos: readonly string[], julgar = true): Promise<string[]> {
  percurso.setTimeout(percurso.info().timeout + enderecos.length * PRAZO_POR_TELA_MS)
  const defeitos = new Set<string>()
  let onde = 'ao entrar'
  const anotar = (defeito: string) => defeitos.add(`${onde}: ${defeito}`)
  vigiar(pagina, anotar)
  if (julgar) await envelhecer(pagina)
  await pagina.goto('/')
  await assentar(pagina)
  const larguras = [...LARGURAS]
  for (const endereco of enderecos) {
    onde = endereco
    await navegar(pagina, endereco)
    for (const width of larguras) {
      await pagina.setViewportSize({ width, height: 800 })
      if (!(await assentar(pagina, 200))) anotar(`não acaba de carregar em ${width}`)
      let achados = await defeitosNaLargura(pagina, width, julgar)
      if (achados.length) {
        // Numa máquina ocupada, a tela ainda se arruma para a largura nova.
        await assentar(pagina, 1500)
        achados = await defeitosNaLargura(pagina, width, julgar)
      }
      achados.forEach(anotar)
    }
    if (await pagina.getByText('Se você precisa dela, peça a um administrador').count()) anotar('não abriu')
    // A próxima abre na largura em que esta ficou.
    larguras.reverse()
  }
  return [...defeitos]
}

// O defeito já diz em que tela está, e gravar cada uma delas dobraria o tempo.
percurso.use({ trace: 'off' })

const feitas = await telasFeitas()

for (const [como, percursos] of Object.entries(PERCURSOS_DE))
  for (let i = 0, porPercurso = Math.ceil(feitas.length / percursos); i < feitas.length; i += porPercurso) {
    const chaves = feitas.slice(i, i + porPercurso)
    percurso(`${como} abre as suas telas, de ${chaves[0]} a ${chaves.at(-1)}`, async ({ abrir, servidor }) => {
      const enderecos = chaves.filter(await queEstaPessoaAbre(servidor, como)).map(key => `/app/${key}`)
      const julgar = !DEPOIS_DO_ADMIN.includes(como)
      if (enderecos.length) expect(await defeitosDe(await abrir(como, 'about:blank'), enderecos, julgar)).toEqual([])
    })
  }

const daEquipe = Object.keys(telasDoSistema).filter(key => telasDoSistema[key]!.superAdminOnly)

const FORA_DO_ESCRITORIO = {
  ninguem: ['/login', '/parear', '/portal', '/portal/demonstracao', '/portal/demonstracao/cadastro'],
  cliente: ['/'],
  colaborador: ['/', '/meu-espelho'],
  tablet: ['/relogio'],
  painel: ['/tv'],
  contador: ['/contador'],
  equipe: ['/console', ...daEquipe.map(key => `/app/${key}`)],
}

for (const [como, enderecos] of PEDIDAS ? [] : Object.entries(FORA_DO_ESCRITORIO))
  percurso(`${como} abre o seu lugar`, async ({ abrir }) =>
    expect(await defeitosDe(await abrir(como, 'about:blank'), enderecos)).toEqual([]),
  )

if (PEDIDAS?.includes('portal') ?? true)
  percurso('quem trabalha na empresa abre todas as telas do portal', async ({ abrir }) => {
    const enderecos = Object.keys(TELAS_DO_PORTAL).map(tela => `/portal/demonstracao/${tela}`)
    expect(await defeitosDe(await abrir('portal', 'about:blank'), enderecos)).toEqual([])
  })

if (PEDIDAS?.includes('contador') ?? true) {
  percurso('o contador admitido abre todas as telas da área', async ({ abrir, servidor }) => {
    const pagina = await abrirComoContador({ abrir, servidor }, 'contador', 'demonstracao', 'about:blank')
    const enderecos = Object.keys(catalogoDasTelas).map(tela => `/contador/${tela}`)
    expect(await defeitosDe(pagina, enderecos)).toEqual([])
  })

  percurso('o Admin abre todas as abas da Central', async ({ abrir }) => {
    const enderecos = abasDaCentral.map(({ aba }) => `/app/central-contador?aba=${aba}`)
    expect(await defeitosDe(await abrir('admin', 'about:blank'), enderecos)).toEqual([])
  })
}
