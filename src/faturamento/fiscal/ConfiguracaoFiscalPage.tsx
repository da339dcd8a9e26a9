/*
 * Renders the fiscal settings page, which holds two independent sets of unsaved changes: a draft
 * for each company card and one edit of the service catalogue. Both are kept at this level, so a
 * single leave-page question can cover them. The companies come from their own read, so a
 * catalogue that fails to load does not hide the company cards. Rights are worked out first and
 * passed down, and the editor is mounted once the catalogue has been read without error.
 */
import { useState } from 'react'
import { TELAS_DOS_CAMPOS } from '@/data/contador/mapeamentos'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { usePerguntaAoSair } from '@/data/ui/janelas/usePerguntaAoSair'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { useAuth } from '@/sessao/contexto'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { atorPode } from '@/sessao/permissoes/ator'
import { FaixaDaCentral } from '@/shell/contador/FaixaDaCentral'
import { cuidaDoIntermediario, ehAdminDoFaturamento } from '../direitos'
import { CartaoDoIntermediario } from './CartaoDoIntermediario'
import { EditorDoCatalogo } from './catalogo/EditorDoCatalogo'
import { useEdicaoDoCatalogo } from './catalogo/useEdicaoDoCatalogo'
import { CartaoFiscalDaEmpresa } from './empresa/CartaoFiscalDaEmpresa'
import type { FormularioFiscal } from './empresa/formularioFiscal'
import { useServicosFiscais } from './useServicosFiscais'

export function ConfiguracaoFiscalPage() {
  const { ator } = useAuth()
  const podeEditar = !!ator && atorPode(ator, 'editar')
  // Admin rights here require the edit permission as well, so a billing admin who may not edit
  // gets the same read-only cards as everyone else.
  const ehAdmin = podeEditar && ehAdminDoFaturamento(ator)
  const { config, existe, carregando, ilegivel } = useServicosFiscais()
  const empresas = useCollection('empresas')
  // A company with no ativo field counts as active; an explicit false is what takes it off the
  // page.
  const ativas = empresas.data.filter(({ ativo }) => ativo !== false)
  const edicao = useEdicaoDoCatalogo(config, { podeEditar, ehAdmin })
  // Keyed by company id. An undefined entry means that card has no draft, so a card clears its
  // draft by passing undefined to aoRascunhar. The setter merges into the current map, so one
  // card's update keeps the other drafts.
  const [rascunhos, setRascunhos] = useState<Record<string, Partial<FormularioFiscal> | undefined>>({})
  // A draft counts as pending as soon as it is truthy, so even an empty object triggers the
  // question; a card must hand back undefined to stop it.
  usePerguntaAoSair({ alterada: edicao.mudou || Object.values(rascunhos).some(Boolean), salvando: edicao.salvando })

  return (
    <Pagina>
      <TituloDaPagina
        titulo="Configuração fiscal"
        subtitulo="O que a nota fiscal de serviço (NFS-e) precisa: dados fiscais de cada empresa, certificado digital, provedor, serviços e alíquotas."
      />
      <FaixaDaCentral alcance="empresas" tela={TELAS_DOS_CAMPOS.servicos} />
      {!carregando && !existe && !ilegivel && (
        <Aviso gravidade="info">
          A configuração padrão ainda não chegou a este ambiente (ela é criada sozinha em alguns minutos). A tela mostra
          o padrão; salvar grava.
        </Aviso>
      )}
      <div>
        <h3 className="text-base font-semibold text-slate-900">Empresas que emitem nota</h3>
        {!ehAdmin && (
          <p className="text-sm text-slate-600">
            Só o administrador altera os dados fiscais da empresa, o certificado e os tokens. Você vê como está.
          </p>
        )}
      </div>
      {empresas.carregando && <Esqueleto linhas={2} />}
      {empresas.erro && <ErroComTentar mensagem={mensagemDeErro(empresas.erro, 'ler as empresas')} />}
      {ativas.map(empresa => (
        <CartaoFiscalDaEmpresa
          key={empresa.id}
          empresa={empresa}
          ehAdmin={ehAdmin}
          rascunho={rascunhos[empresa.id]}
          aoRascunhar={rascunho => setRascunhos(atuais => ({ ...atuais, [empresa.id]: rascunho }))}
        />
      ))}
      <CartaoDoIntermediario podeMudar={ehAdmin && cuidaDoIntermediario(ator)} />
      {ilegivel ? (
        // Salvar o padrão no lugar do que não se leu apagaria o catálogo.
        <Aviso gravidade="impede">
          Não consegui ler o catálogo de serviços. Confira a conexão e abra a tela de novo.
        </Aviso>
      ) : carregando ? (
        <Esqueleto linhas={6} />
      ) : (
        <EditorDoCatalogo edicao={edicao} empresas={ativas} />
      )}
    </Pagina>
  )
}
