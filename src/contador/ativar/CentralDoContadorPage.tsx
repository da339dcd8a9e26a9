/*
 * Draws the Central page: a row of tabs and, below it, the panels of the open one. The open tab
 * lives in the URL, so links can lead straight to it. Paineis reads the companies and the vinculos
 * once, joins them with the marca and the user's rights, and hands the result to the panels
 * through ContextoDaCentral. A retry from any panel goes back up to the page, which mounts Paineis
 * again.
 */
import { Suspense, useEffect, useRef, useState } from 'react'
import { useMarcaDaCentral } from '@/data/contador/useMarcaDaCentral'
import { useCollection } from '@/data/leituras/ganchos'
import { compararTexto } from '@/data/texto/basico'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { estiloDaAba, FILA_DE_ABAS } from '@/data/ui/pagina/estiloDasAbas'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useParametrosDaUrl } from '@/data/ui/parametrosDaUrl'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { NOME_DA_CENTRAL_CONTABIL } from '@/sessao/permissoes/telas/contador'
import { ehAdminDoAmbiente } from '../direitos'
import { type AcessoDoContador, VINCULOS } from '../tipos'
import { type AbaDaCentral, abasDaCentral } from './abas'
import { type CentralDoAmbiente, type ChaveDaAba, ContextoDaCentral } from './centralDoAmbiente'
import { ambiente } from './textos'

export function CentralDoContadorPage() {
  const [parametros, trocar] = useParametrosDaUrl()
  // Used as the key of Paineis: going from 0 to 1 discards that subtree and runs its reads again,
  // while the tab bar stays mounted.
  const [tentativa, setTentativa] = useState(0)
  // A missing or unknown aba in the URL opens the first tab, configuracao.
  const aberta = abasDaCentral.find(({ aba }) => aba === parametros.get('aba')) ?? abasDaCentral[0]!
  const irPara = (aba: ChaveDaAba) => trocar({ aba })
  return (
    <Pagina>
      <TituloDaPagina
        titulo={NOME_DA_CENTRAL_CONTABIL}
        subtitulo="O contador de fora cuida dos valores fiscais de cada empresa, sem entrar no resto do sistema."
      />
      <AbasDaCentral atual={aberta.aba} irPara={irPara} />
      <Paineis key={tentativa} aberta={aberta} irPara={irPara} lerDeNovo={() => setTentativa(tentativa + 1)} />
    </Pagina>
  )
}

function AbasDaCentral({ atual, irPara }: { atual: ChaveDaAba; irPara: (aba: ChaveDaAba) => void }) {
  const barra = useRef<HTMLElement>(null)
  useEffect(() => {
    // On narrow screens the row may scroll, and a tab opened by a link could be out of sight. With
    // "nearest", a tab already visible does not move.
    barra.current?.querySelector(`[data-aba="${atual}"]`)?.scrollIntoView({ block: 'nearest', inline: 'nearest' })
  }, [atual])
  return (
    <nav ref={barra} tabIndex={-1} aria-label={`Telas da ${NOME_DA_CENTRAL_CONTABIL}`} className={FILA_DE_ABAS}>
      {abasDaCentral.map(({ aba, rotulo }) => (
        <button
          key={aba}
          type="button"
          data-aba={aba}
          aria-current={aba === atual ? 'page' : undefined}
          onClick={() => irPara(aba)}
          className={estiloDaAba(aba === atual)}
        >
          {rotulo}
        </button>
      ))}
    </nav>
  )
}

interface PropsDosPaineis {
  aberta: AbaDaCentral
  irPara: (aba: ChaveDaAba) => void
  lerDeNovo: () => void
}

function Paineis({ aberta, irPara, lerDeNovo }: PropsDosPaineis) {
  const { orgId, ator, isSuperAdmin } = useAuth()
  const marca = useMarcaDaCentral()
  const empresas = useCollection('empresas')
  const vinculos = useCollection<AcessoDoContador>(VINCULOS)
  const esperando = <Esqueleto linhas={5} altura="h-12" />
  if (empresas.carregando || vinculos.carregando) return esperando

  // With no ator loaded the answer is false, so the panels start from "cannot act".
  const podeAgir = !!ator && ehAdminDoAmbiente(ator)
  // The reason is empty for whoever can act, the support text for a super admin who cannot, and
  // the admin-only text for the rest. Companies are sorted into a new array, leaving the one from
  // the read untouched.
  const central: CentralDoAmbiente = {
    orgId,
    marca,
    podeAgir,
    irPara,
    motivoDeNaoAgir: podeAgir ? '' : isSuperAdmin ? ambiente.modoSuporte : ambiente.so_admin,
    empresas: empresas.data.toSorted((a, b) => compararTexto(a.nome, b.nome)),
    erroEmpresas: empresas.erro && mensagemDeErro(empresas.erro, 'ler as empresas'),
    tentarEmpresas: lerDeNovo,
    vinculos: vinculos.data,
    semVinculos: !!vinculos.erro,
  }
  // The error on vinculos is shown here once, above whichever tab is open, and the panels only
  // learn of it through semVinculos. The key on Suspense gives each tab its own boundary, so
  // changing tabs shows the skeleton while the new panels load.
  return (
    <ContextoDaCentral value={central}>
      {vinculos.erro && (
        <ErroComTentar mensagem={mensagemDeErro(vinculos.erro, 'ler os contadores')} aoTentar={lerDeNovo} />
      )}
      <Suspense key={aberta.aba} fallback={esperando}>
        {aberta.paineis.map((Painel, lugar) => (
          <Painel key={lugar} />
        ))}
      </Suspense>
    </ContextoDaCentral>
  )
}
