// O ambiente abre todas as chaves: um PostgreSQL distribuído reparte os ambientes pelas máquinas sem mudar nada aqui.
export const TABELAS = `
  CREATE TABLE IF NOT EXISTS casa (nome text PRIMARY KEY, valor text NOT NULL);
  CREATE TABLE IF NOT EXISTS ambientes (
    ambiente text COLLATE "C" PRIMARY KEY, seq integer NOT NULL DEFAULT 0, historia_desde integer NOT NULL DEFAULT 0
  );
  CREATE TABLE IF NOT EXISTS documentos (
    ambiente text COLLATE "C", colecao text COLLATE "C", id text COLLATE "C", versao integer NOT NULL,
    texto text NOT NULL, PRIMARY KEY (ambiente, colecao, id)
  );
  -- Com a condição, só quem procura por versão usa este índice: numa tabela nova, ainda sem estatísticas, o planejador
  -- o trocaria pela chave e percorreria a coleção inteira para achar cada documento.
  CREATE INDEX IF NOT EXISTS documentos_por_versao ON documentos (ambiente, colecao, versao) WHERE versao > 0;
  CREATE TABLE IF NOT EXISTS apagados (
    ambiente text COLLATE "C", colecao text COLLATE "C", id text COLLATE "C", versao integer NOT NULL,
    em bigint NOT NULL, PRIMARY KEY (ambiente, colecao, id)
  );
  CREATE INDEX IF NOT EXISTS apagados_por_versao ON apagados (ambiente, colecao, versao) WHERE versao > 0;
  CREATE INDEX IF NOT EXISTS apagados_por_data ON apagados (em);
  CREATE TABLE IF NOT EXISTS indices (
    numero integer GENERATED ALWAYS AS IDENTITY PRIMARY KEY, definicao text NOT NULL UNIQUE
  );
  CREATE TABLE IF NOT EXISTS entradas (
    ambiente text COLLATE "C", colecao text COLLATE "C", indice integer, chave text COLLATE "C", id text COLLATE "C",
    PRIMARY KEY (ambiente, colecao, indice, chave, id)
  );
  CREATE TABLE IF NOT EXISTS gravacoes (
    ambiente text COLLATE "C", id text COLLATE "C", em bigint NOT NULL, seqs text NOT NULL, PRIMARY KEY (ambiente, id)
  );
  CREATE INDEX IF NOT EXISTS gravacoes_por_data ON gravacoes (em);
  CREATE TABLE IF NOT EXISTS diario (
    ambiente text COLLATE "C", seq integer, em bigint NOT NULL, mudancas text NOT NULL, PRIMARY KEY (ambiente, seq)
  );
  CREATE INDEX IF NOT EXISTS diario_por_data ON diario (em);
  CREATE TABLE IF NOT EXISTS partidas (
    numero integer GENERATED ALWAYS AS IDENTITY PRIMARY KEY, id text NOT NULL UNIQUE, em bigint NOT NULL,
    seqs jsonb NOT NULL
  );
  INSERT INTO casa VALUES ('historia', gen_random_uuid()::text), ('indices', '0') ON CONFLICT DO NOTHING;
`

/**
 * Uma cópia reposta é outro banco, e muda o número dele; noutra instalação, que repete os números, muda o dela; e a
 * dos próprios arquivos da instalação, que leva os dois, só corre depois de o PostgreSQL partir de novo.
 */
export const PARTIDA = `
  SELECT valor || '-' || (SELECT oid FROM pg_database WHERE datname = current_database())
    || '-' || (SELECT system_identifier FROM pg_control_system())
    || '-' || extract(epoch FROM pg_postmaster_start_time()) AS id
  FROM casa WHERE nome = 'historia'`
export const ANOTAR_PARTIDA = `
  INSERT INTO partidas (id, em, seqs)
  SELECT $1, $2, coalesce(jsonb_object_agg(ambiente, seq), '{}') FROM ambientes ON CONFLICT (id) DO NOTHING`

/** É sempre o último comando da conexão que escuta: por ele se conhece um servidor, seja de que versão for. */
export const LER_SEQS = 'SELECT ambiente, seq FROM ambientes'
/** O nome de cada conexão que escuta é o que o servidor dela mantém nos dados. */
export const OUTRA_VERSAO = `
  SELECT coalesce(host(client_addr), 'este computador') AS onde FROM pg_stat_activity
  WHERE datname = current_database() AND query = '${LER_SEQS}' AND application_name <> $1 LIMIT 1`
/**
 * O PostgreSQL guardaria por duas horas a conexão de um computador que sumiu, e ninguém abriria no lugar dele. Enquanto um aviso de
 * commit espera por chegar lá, só conta o último destes prazos: sem ele seria um quarto de hora.
 */
export const LARGAR_QUEM_SUMIU = `
  SET tcp_keepalives_idle = 20; SET tcp_keepalives_interval = 5; SET tcp_keepalives_count = 3; SET tcp_user_timeout = 35000`

export const DESDE = 'WHERE ambiente = $1 AND colecao = $2 AND versao > 0 AND versao > $3'
export const LER_COLECAO = 'SELECT id, versao, texto FROM documentos WHERE ambiente = $1 AND colecao = $2'
/**
 * Junta a cada lugar `l` a linha que a tabela tem nele, como `d`. OFFSET 0 obriga a ir buscá-la pela chave: o plano fica guardado, e o
 * que se faz com a tabela ainda pequena, que é cruzar tudo, demorava segundos quando ela crescia. Com "id = ANY", até ao PostgreSQL
 * 16, lia-se a coleção inteira.
 */
const PELA_CHAVE = (l: string, tabela: string, colunas = '*', mais = '') => `CROSS JOIN LATERAL (
    SELECT ${colunas} FROM ${tabela} WHERE ambiente = ${l}.ambiente AND colecao = ${l}.colecao AND id = ${l}.id ${mais} OFFSET 0
  ) d`
export const LER_INDICE = `SELECT e.chave, d.id, d.versao, d.texto FROM entradas e ${PELA_CHAVE('e', 'documentos')}
  WHERE e.ambiente = $1 AND e.colecao = $2 AND e.indice = $3`
const DOS_IDS = `FROM (SELECT $1 AS ambiente, $2 AS colecao, unnest($3::text[]) AS id) l ${PELA_CHAVE('l', 'documentos')}`
export const LER_IDS = `SELECT d.id, d.versao, d.texto ${DOS_IDS} ORDER BY d.id`
export const LER_MUDADOS = `SELECT id, versao, texto FROM documentos ${DESDE} ORDER BY versao, id`
export const LER_APAGADOS = `SELECT id FROM apagados ${DESDE} ORDER BY versao, id`
export const LER_DIARIO = 'SELECT seq, mudancas FROM diario WHERE ambiente = $1 AND seq > $2 ORDER BY seq LIMIT 100'
export const CONTAR_COLECAO = 'SELECT count(*)::int AS n FROM documentos WHERE ambiente = $1 AND colecao = $2'
export const CONTAR_FAIXAS = `
  SELECT coalesce(sum((
    SELECT count(*) FROM entradas
    WHERE ambiente = $1 AND colecao = $2 AND indice = $3 AND chave >= f.de AND chave < f.ate
  )), 0)::int AS n FROM unnest($4::text[], $5::text[]) AS f (de, ate)`

/** Onde está o ambiente $1, e que índices há. Sempre uma linha. */
const PONTO = 'coalesce(a.seq, 0) AS seq, c.valor AS indices'
const DO_PONTO = 'FROM casa c LEFT JOIN ambientes a ON a.ambiente = $1'
export const LER_PONTO = `SELECT ${PONTO}, coalesce(a.historia_desde, 0) AS historia_desde ${DO_PONTO} WHERE c.nome = 'indices'`
/** As linhas de uma leitura do ambiente $1, na ordem dela, cada uma com o ponto em que valem; sem nenhuma, vem só ele. */
export const comPonto = (leitura: string): string =>
  `SELECT ${PONTO}, l.* ${DO_PONTO} LEFT JOIN (${leitura}) l ON true WHERE c.nome = 'indices'`

export const TRAVAR = 'SELECT ambiente, seq FROM ambientes WHERE ambiente = ANY($1) ORDER BY ambiente FOR UPDATE'
export const CRIAR_AMBIENTES = `INSERT INTO ambientes (ambiente)
  SELECT a FROM unnest($1::text[]) AS a ORDER BY a COLLATE "C" ON CONFLICT DO NOTHING`

/**
 * Cada ambiente e cada faixa custam uma ida ao índice. Sem a ordem e o limite, o planejador podia percorrer as tabelas, à espera de
 * achar uma linha que não há.
 */
export const AMBIENTES_COM_ALGUM = `
  SELECT DISTINCT a.ambiente FROM ambientes a
  JOIN unnest($1::bool[], $2::text[], $3::int[], $4::text[], $5::text[]) AS f (na_raiz, colecao, indice, de, ate)
    ON f.na_raiz = (a.ambiente = '')
  CROSS JOIN LATERAL (
    (SELECT FROM documentos d
     WHERE f.indice IS NULL AND d.ambiente = a.ambiente AND d.colecao = f.colecao AND d.id >= f.de AND d.id < f.ate
     ORDER BY d.id LIMIT 1)
    UNION ALL
    (SELECT FROM entradas e
     WHERE e.ambiente = a.ambiente AND e.colecao = f.colecao AND e.indice = f.indice AND e.chave >= f.de AND e.chave < f.ate
     ORDER BY e.chave LIMIT 1)
  ) l`
const BYTES = 'SELECT coalesce(sum(octet_length(texto)), 0)::float8 AS bytes'
export const PESAR_IDS = `${BYTES} ${DOS_IDS}`
/** Quantos bytes têm os documentos que a gravação toca; a que já entrou não os torna a abrir. */
export const PESAR_PARA_GRAVAR = `
  ${BYTES} FROM unnest($3::text[], $4::text[], $5::text[]) AS l (ambiente, colecao, id) ${PELA_CHAVE('l', 'documentos')}
  WHERE NOT EXISTS (SELECT FROM gravacoes WHERE ambiente = $1 AND id = $2)`

/** O que a gravação precisa de saber, e os documentos que toca, numa viagem só. Sempre há a primeira linha. */
export const LER_PARA_GRAVAR = `
  SELECT valor AS indices, g.seqs, l.n::int, d.versao, d.texto
  FROM casa
  LEFT JOIN gravacoes g ON g.ambiente = $1 AND g.id = $2
  LEFT JOIN (unnest($3::text[], $4::text[], $5::text[]) WITH ORDINALITY AS l (ambiente, colecao, id, n)
             ${PELA_CHAVE('l', 'documentos')}) ON true
  WHERE nome = 'indices'`

export const INSERIR_ENTRADAS = `INSERT INTO entradas (ambiente, colecao, id, indice, chave)
  SELECT * FROM unnest($1::text[], $2::text[], $3::text[], $4::int[], $5::text[])`

/**
 * Textos JSON compridos, num só parâmetro: numa lista, o pacote marca cada aspa deles, com o servidor parado. Em JSON nunca vem este
 * caractere; o texto vazio é o que não há.
 */
const ENTRE_TEXTOS = '\x01'
export const juntarTextos = (textos: readonly (string | null)[]): string =>
  textos.map(texto => texto ?? '').join(ENTRE_TEXTOS)
const TEXTOS = (parametro: string) => `string_to_array(${parametro}::text, E'\\x01', '')`

const apagar = (tabela: string, lugares: string, mais?: string) => `
    DELETE FROM ${tabela} WHERE ctid = ANY(ARRAY(SELECT d.ctid FROM ${lugares} ${PELA_CHAVE('l', tabela, 'ctid', mais)}))`
const GRAVAR_DOCUMENTOS = `
  WITH entram AS (${INSERIR_ENTRADAS}),
  saem AS (${apagar(
    'entradas',
    'unnest($6::text[], $7::text[], $8::text[], $9::int[], $10::text[]) AS l (ambiente, colecao, id, indice, chave)',
    'AND indice = l.indice AND chave = l.chave',
  )}),
  mudados AS (
    SELECT * FROM unnest($11::text[], $12::text[], $13::text[], $14::int[], ${TEXTOS('$15')})
      AS m (ambiente, colecao, id, versao, texto)
  ),
  vivos AS (
    INSERT INTO documentos SELECT * FROM mudados WHERE texto IS NOT NULL
    ON CONFLICT (ambiente, colecao, id) DO UPDATE SET versao = excluded.versao, texto = excluded.texto
  ),
  mortos AS (${apagar('documentos', '(SELECT * FROM mudados WHERE texto IS NULL) l')}),
  renascidos AS (${apagar('apagados', '(SELECT * FROM mudados WHERE texto IS NOT NULL) l')}),
  enterrados AS (INSERT INTO apagados SELECT ambiente, colecao, id, versao, $16 FROM mudados WHERE texto IS NULL)`

/** Uma parte dos documentos de uma gravação grande demais para uma viagem só. */
export const GRAVAR_PARTE = `${GRAVAR_DOCUMENTOS} SELECT`

/** Uma viagem para tudo o que uma gravação muda; o diário e o aviso entram com o próprio commit. */
export const GRAVAR = `${GRAVAR_DOCUMENTOS},
  commits AS (SELECT * FROM unnest($17::text[], $18::int[], ${TEXTOS('$19')}) AS c (ambiente, seq, mudancas)),
  contados AS (
    UPDATE ambientes a SET seq = (SELECT seq FROM commits WHERE ambiente = a.ambiente)
    WHERE ambiente = ANY(ARRAY(SELECT ambiente FROM commits))
  ),
  anotados AS (INSERT INTO diario SELECT ambiente, seq, $16, mudancas FROM commits),
  lembrada AS (INSERT INTO gravacoes VALUES ($20, $21, $22, $23))
  SELECT pg_notify('commits', seq || ' ' || ambiente) FROM commits`

/**
 * Pelo lugar de cada linha: por outro caminho, o planejador podia percorrer a tabela a cada parte. As que outro servidor já está a
 * tirar saltam-se: quem esperasse por elas já não as achava, e dava tudo por feito.
 */
export const esquecerEm = (tabela: string): string => `
  DELETE FROM ${tabela} WHERE ctid = ANY(ARRAY(
    SELECT ctid FROM ${tabela} WHERE em < $1 ORDER BY em LIMIT $2 FOR UPDATE SKIP LOCKED
  ))`
