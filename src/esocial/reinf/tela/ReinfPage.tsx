/*
 * Chooses the company and the month to declare and hands them to `MesDaReinf`. The choice lives in
 * the address parameters "empresa" and "mes", so changing a selector rewrites the address and the
 * render derives everything again from it. When they are missing, the session's company and the
 * previous month are used. The page also lists what the profile still lacks and opens its editing
 * window for those allowed to edit companies.
 */
import { useState } from 'react'
import { useSearchParams } from 'react-router'
import { podeMexerNasEmpresas } from '@/cadastro/empresas/direitos'
import { empresasDoMes } from '@/cadastro/empresas/empresasAtivas'
import type { Empresa } from '@/cadastro/tipos'
import { useFonteDaBase } from '@/data/base/SincronizadorDaBase'
import { ehMes, mesAnterior } from '@/data/calendario/dias'
import { useHoje } from '@/data/calendario/useHoje'
import { useCollection } from '@/data/leituras/ganchos'
import { Aviso } from '@/data/ui/avisos/Aviso'
import { ErroComTentar } from '@/data/ui/formulario/ErroComTentar'
import { Selecao } from '@/data/ui/formulario/Selecao'
import { CampoMes } from '@/data/ui/mes/CampoMes'
import { Botao } from '@/data/ui/pagina/Botao'
import { Esqueleto } from '@/data/ui/pagina/Esqueleto'
import { Pagina, TituloDaPagina } from '@/data/ui/pagina/Pagina'
import { Vazio } from '@/data/ui/pagina/Vazio'
import { useAuth } from '@/sessao/contexto'
import { useEmpresa } from '@/sessao/empresa'
import { mensagemDeErro } from '@/sessao/erros/frases'
import { pendenciasDoPerfilDaReinf } from '../fonte'
import { JanelaDoPerfil } from './JanelaDoPerfil'
import { MesDaReinf } from './MesDaReinf'

function FaltasDoPerfil({ empresa }: { empresa: Empresa }) {
  const faltas = pendenciasDoPerfilDaReinf(empresa, useFonteDaBase())
  if (!faltas.length) return null
  return (
    <Aviso>
      <p className="font-semibold">Antes de enviar, complete o "Perfil da EFD-Reinf":</p>
      <ul className="list-disc pl-5">
        {faltas.map(({ texto }) => (
          <li key={texto}>{texto}</li>
        ))}
      </ul>
    </Aviso>
  )
}

export function ReinfPage() {
  const { ator } = useAuth()
  const { empresaSelecionada } = useEmpresa()
  const [parametros, setParametros] = useSearchParams()
  const [editando, setEditando] = useState(false)
  const hoje = useHoje()
  const { data, carregando, erro } = useCollection('empresas')
  const mes = parametros.get('mes')
  // A missing or malformed "mes" falls back to the month before the current one. `slice(0, 7)`
  // keeps only the year and month of the day.
  const perApur = ehMes(mes) ? mes : mesAnterior(hoje.slice(0, 7))
  // `||` rather than `??`, so an empty "empresa" parameter also falls back to the company of the
  // session.
  const pedida = parametros.get('empresa') || empresaSelecionada
  const doMes = empresasDoMes(data, perApur)
  // The requested company stays in the list even if `empresasDoMes` leaves it out for this month;
  // otherwise moving to another month could silently switch companies.
  const empresas = data.filter(uma => uma.id === pedida || doMes.includes(uma))
  // Tries the requested company, then the first with a Reinf profile, then the first in the list.
  // With no request and companies A (no profile) and B (with one), B is chosen. An empty list
  // gives `undefined`, which leads to the empty-state message.
  const empresa = empresas.find(({ id }) => id === pedida) ?? empresas.find(({ reinf }) => reinf) ?? empresas[0]
  // Merges with the current parameters, so changing the month keeps the company and vice versa.
  // `replace` avoids adding a browser history entry for each change.
  const irPara = (novos: Record<string, string>) =>
    setParametros(atuais => ({ ...Object.fromEntries(atuais), ...novos }), { replace: true })

  // The `key` on `MesDaReinf` joins company and month, so changing either one remounts it. Without
  // it, an open confirmation or a typed guide value would carry over to another month.
  return (
    <Pagina>
      <TituloDaPagina
        titulo="EFD-Reinf"
        subtitulo="Informe à Receita o INSS que os clientes retiveram nas notas do mês: ele vira crédito na guia da DCTFWeb."
      />
      {erro && <ErroComTentar mensagem={mensagemDeErro(erro, 'ler as empresas')} />}
      {carregando && <Esqueleto linhas={8} altura="h-10" />}
      {!carregando && !erro && !empresa && (
        <Vazio titulo="Nenhuma empresa cadastrada" dica="Cadastre a empresa em Administração → Empresas." />
      )}
      {empresa && (
        <>
          <div data-sem-aviso className="flex flex-wrap items-center gap-3">
            <div className="w-96 max-w-full">
              <Selecao
                aria-label="Empresa que declara"
                value={empresa.id}
                aoEscolher={empresa => irPara({ empresa })}
                opcoes={empresas}
              />
            </div>
            <CampoMes setas ate={hoje.slice(0, 7)} valor={perApur} aoMudar={outro => irPara({ mes: outro })} />
            {podeMexerNasEmpresas(ator, 'editar') && (
              <Botao variante="secundario" onClick={() => setEditando(true)}>
                Perfil da EFD-Reinf
              </Botao>
            )}
          </div>
          <FaltasDoPerfil empresa={empresa} />
          <MesDaReinf key={`${empresa.id} ${perApur}`} empresa={empresa} perApur={perApur} />
          {editando && <JanelaDoPerfil empresa={empresa} aoFechar={() => setEditando(false)} />}
        </>
      )}
    </Pagina>
  )
}
